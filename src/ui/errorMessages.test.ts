/*
 * Pins the exact sentence that users read for the application's own failures, for errors of the
 * services and for refusals by the backend. Nearly all of it is one table that pairs an error with
 * its English sentence; a few Vietnamese checks follow, and the message for a full slot is tested
 * apart, since it is built from a quota and not from an error. The sentences are compared whole,
 * so a changed word in the texts has to be changed here too.
 */
import { describe, expect, it } from 'vitest'
import { AuthFailure, CloudinaryException, IconCropException, NotSignedInException, ReportImageTooOld } from '../core/appErrors.ts'
import { AuthServiceError, BackendError, NetworkError, StorageServiceError } from '../core/backendErrors.ts'
import { slotFullMessage } from './backendErrorTexts.ts'
import { errorMessageFor } from './errorMessages.ts'
import { EnglishStrings, VietnameseStrings } from './strings.ts'

/**
 * Builds a refusal whose code is in the hint. The message is then free text, so a row that expects
 * 'server text' shows that no sentence of our own was found and the server's message came through.
 * Some refusals carry their figures in `details`, others in the message itself.
 */
const hint = (code: string, details?: unknown, message = 'server text') => new BackendError({ message, hint: code, details })
/**
 * Builds a refusal whose code is the message itself. Together with `hint` it shows that a code
 * counts only in its own field: `forbidden` is known here but not as a hint, and `group_full` the
 * other way round.
 */
const message = (code: string, details?: unknown) => new BackendError({ message: code, details })

describe('an error in one sentence', () => {
  // Each row is a name, an error and the expected sentence. The month of a `Date` counts from 0,
  // so 6 gives the 07 in 03/07. For slots the first figure is taken from the last: 7 and 10 leave
  // 3 reports, 7 and 8 leave 1, which also changes "reports" to "report". A quota of 3 with 5 done
  // gives 0 and not -2. 'need 3 more of 12' yields its first number. The row with `$&` guards
  // against the detail being read as a replacement pattern.
  it.each<[string, unknown, string]>([
    // The application's own failures
    ['old picture', new ReportImageTooOld(2, new Date(2025, 6, 3, 8, 5), 24),
      'Image 2 was taken at 08:05 03/07 (older than 24 hours). Take fresh screenshots while testing today.'],
    ['no icon found', new IconCropException('monochrome'),
      'The icon hadn’t loaded yet (single color). Wait for Play to show it, then retake.'],
    ['nobody signed in', new NotSignedInException(), 'Not signed in'],
    ['lost network', new NetworkError('timeout'), 'No network connection'],
    ['upload without network', new CloudinaryException('failed', { detail: 'x', cause: new NetworkError() }), 'No network connection'],
    ['failed upload', new CloudinaryException('failed', { detail: 'disk full' }), 'Image upload failed: disk full'],
    ['failed upload without reason', new CloudinaryException('failed'), 'Image upload failed: unknown'],
    ['rejected upload', new CloudinaryException('rejected', { status: 400 }), 'Image server rejected the upload (400): '],
    ['sign-in with dollar signs', new AuthFailure('googleOther', { detail: 'code $& 10' }), 'Google error: code $& 10'],
    ['sign-in without detail', new AuthFailure('googleConfig'), 'Google Sign-In is misconfigured (SHA-1/package/Client ID).'],
    ['raw sign-in failure', new AuthFailure('raw', { detail: 'Signups are off' }), 'Signups are off'],
    ['storage', new StorageServiceError('too large', 413), 'Image upload error: too large'],
    ['authentication', new AuthServiceError('User banned', 400), 'User banned'],
    ['nested exception text', new Error('Exception: Boom: Exception: x'), 'Boom: Exception: x'],
    ['thrown text', 'Error: plain', 'plain'],
    ['thrown nothing', undefined, 'undefined'],

    // Refusals: the field that carries the code decides
    ['message code', message('forbidden'), 'You are not allowed to do this'],
    ['message code in the hint', hint('forbidden'), 'server text'],
    ['hint code in the message', message('group_full'), 'group_full'],
    ['first of both codes', hint('group_full', null, 'forbidden'), 'You are not allowed to do this'],
    ['one text for several codes', hint('group_bad_min'), 'Invalid group details'],
    ['bonus before the general rule', message('bonus_insufficient_points', 'Need 50'), 'Not enough points: you need at least 20× the daily bonus total'],
    ['points with details', message('rename_insufficient_points!', 'Need 50'), 'Not enough points. Need 50'],
    ['points without details', message('insufficient_points', ''), 'Not enough points'],
    ['no permission', new BackendError({ message: 'denied for table x', code: '42501' }), 'No permission'],
    ['something deleted meanwhile', new BackendError({ message: 'insert violates foreign key', code: '23503' }), 'This was deleted a moment ago.'],
    ['an identifier from a broken link', message('invalid input syntax for type uuid: "1"'), 'Nothing found. The link may be wrong.'],
    ['unknown refusal', new BackendError({ message: 'App đã đóng', code: 'P0001' }), 'App đã đóng'],

    // Refusals with figures; unreadable figures leave the server's text
    ['slots', hint('perk_slots_full', '7|5|3|10'), 'No free slot: send 3 more test reports to unlock 1 more slot.'],
    ['one report to a slot', hint('perk_slots_full', '7|5|3|8'), 'No free slot: send 1 more test report to unlock 1 more slot.'],
    ['three figures', hint('perk_slots_full', '7|5|3'), 'server text'],
    ['an empty figure', hint('perk_slots_full', '7|5||8'), 'server text'],
    ['gems', hint('no_gem', '12|10|1|8'), 'No gem left: send 8 more test reports to get 1 gem.'],
    ['quota already met', hint('quota_required', '{"required": 3, "done": 5, "action": "gift"}'),
      'Quota not met: test 0 more apps today before you can give points.'],
    ['quota for an unnamed action', hint('quota_required', '{"required": 3.0, "done": 2}'),
      'Quota not met: test 1 more app today before you can do this.'],
    ['quota without a figure', hint('quota_required', '{"required": 3}'), 'server text'],
    ['quota with broken details', hint('quota_required', '{'), 'server text'],
    ['few reports', hint('few_reports', null, 'need 3 more of 12'), 'Do 3 more test reports to unlock special missions.'],
    ['one report too few', hint('few_reports', null, '1'), 'Do 1 more test report to unlock special missions.'],
    ['few reports, unknown how many', hint('few_reports'), 'Do more test reports to unlock special missions.'],
    ['several apps', hint('multi_app_min_points', '{"count": 2, "min_points": 600, "balance": 0}'),
      'Having 2 apps open for testers requires at least 600 pts (you have 0).'],
    ['several accounts', hint('multi_app_min_points', '{"accounts": 2, "count": 3, "min_points": 1200, "balance": 50}'),
      'This phone has 2 accounts: having 3 apps open for testers requires at least 1200 pts across them (they have 50).'],
  ])('%s', (_, error, text) => expect(errorMessageFor(EnglishStrings, error)).toBe(text))

  // Covers one text with a figure, one fixed text and one whose fallback word is translated as
  // well, so that no English part is left inside a Vietnamese sentence.
  it('speaks Vietnamese too', () => {
    const say = (error: unknown) => errorMessageFor(VietnameseStrings, error)
    expect(say(hint('few_reports', null, '3'))).toBe('Làm thêm 3 báo cáo test để mở nhiệm vụ đặc biệt.')
    expect(say(hint('group_custom_vote'))).toBe('Nhóm tự lập do trưởng nhóm bấm "Bắt đầu luôn"')
    expect(say(new CloudinaryException('failed'))).toBe('Tải ảnh lên thất bại: không rõ')
  })
})

// Calls `slotFullMessage` directly, because what the slot was wanted for, a mission or an app, is
// an argument of its own and changes the sentence.
it('says what a full slot was wanted for', () => {
  // With 12 reports and the next slot at 10, the difference would be -2; both sentences must say
  // 0.
  const quota = { reports: 12, perSlot: 5, slots: 2, used: 2, needForNext: 10, apps: 1, freeApps: 1 }
  expect(slotFullMessage(EnglishStrings, quota, 'mission'))
    .toBe('No free slot: you can’t create another mission — send 0 more test reports to unlock 1 more slot.')
  expect(slotFullMessage(VietnameseStrings, quota, 'app'))
    .toBe('Hết chỗ: bạn hết chỗ đăng app, cần gởi báo cáo test thêm 0 cái nữa để mở thêm 1 chỗ.')
})
