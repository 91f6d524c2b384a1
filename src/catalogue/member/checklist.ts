/**
 * Holds fixed advice, in Vietnamese and English, for an owner whose testers can't get the app from
 * Play. An entry pairs a short title with a longer body, and the array order is the order of the
 * advice. Texts is a positional pair with Vietnamese first; since both places are plain strings,
 * swapped texts would still compile and show the wrong language. The first body tells the reader
 * to paste the group email "below", so whatever shows this list has to put that address underneath
 * it.
 */
type Texts = readonly [vi: string, en: string]

/** The settings of the store's console that usually keep testers from downloading an app. */
export const checklist: readonly { title: Texts; body: Texts }[] = [
  {
    title: ['Thêm Google Group vào danh sách tester', 'Add the Google Group to the tester list'],
    body: [
      'Play Console → ứng dụng → Testing → Closed testing → track của bạn → tab Testers → "Create email list" hoặc chọn list có sẵn → dán email group bên dưới → Save.',
      'Play Console → your app → Testing → Closed testing → your track → Testers tab → "Create email list" or pick an existing list → paste the group email below → Save.',
    ],
  },
  {
    title: ['Bản test đã được Google duyệt và "Available"', 'Test build approved by Google and "Available"'],
    body: [
      'Track phải có bản build đã publish (không còn "In review"/"Draft"). Sau khi lưu thay đổi phải bấm "Send changes for review"; lần đầu Google có thể mất vài giờ tới vài ngày.',
      'The track must have a published build (no longer "In review"/"Draft"). After saving changes you must tap "Send changes for review"; the first time, Google may take hours to days.',
    ],
  },
  {
    title: ['Quốc gia / thiết bị', 'Countries / devices'],
    body: [
      'Countries/regions của track phải gồm Việt Nam; app không giới hạn thiết bị/Android version quá hẹp.',
      'The track’s Countries/regions must include your testers’ countries; don’t restrict devices/Android versions too narrowly.',
    ],
  },
  {
    title: ['Tester chưa vào group?', 'Tester not in the group yet?'],
    body: [
      'Nhắc tester join Google Group bằng đúng email dùng trên Play; sau khi join có thể mất ~15 phút Google mới cho thấy bản test.',
      'Remind testers to join the Google Group with the email they use on Play; after joining it can take ~15 minutes before Google shows the test build.',
    ],
  },
]
