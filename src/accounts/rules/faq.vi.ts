/*
 * Holds the Vietnamese FAQ in the same shape as the English one: a constant for the question with
 * points to confirm, and a function that fills the `RuleFigures` into the answers to the ordinary
 * questions. Since both languages take their numbers from the same type, a changed figure reaches
 * both without touching the wording. The sentences themselves are written out separately, so a
 * rule that changes in kind, and not just in its number, has to be reworded in each language.
 */
import type { FaqEntry, FaqPointsQuestion } from './content.ts'
import type { RuleFigures } from './figures.ts'

/**
 * Only `title`, `intro` and `text` are in Vietnamese; the keys rank, help, heart and feedback are
 * identifiers and mustn't be translated. A key that differed from the English one would make a
 * point look unconfirmed after a change of language, and the server would be told another key for
 * the same point. Adding or removing a point also changes what it takes to earn the reward,
 * because the card claims it only once every point in this list is confirmed. The order here gives
 * the numbers that the card puts in front of the points.
 */
export const vietnamesePointsQuestion: FaqPointsQuestion = {
  title: 'Làm sao để app tôi được test?',
  intro: 'Danh sách App cần test xếp ưu tiên theo thứ tự người có điểm cao trên bảng xếp hạng. Muốn nhiều người test app của bạn:',
  points: [
    {
      key: 'rank',
      text: 'Cố gắng đưa app lên đầu danh sách bằng cách đứng hạng cao trên bảng xếp hạng: hạng càng cao, app của bạn càng hiện sớm trong danh sách App cần test của mọi người.',
    },
    {
      key: 'help',
      text: 'Giúp đỡ đầy đủ mọi người test app: test nhiều hơn yêu cầu tối thiểu mỗi ngày, test app của TẤT CẢ mọi người chứ không chỉ vài app quen — vừa có điểm để lên hạng, vừa không bị trừ điểm test thiếu app, vừa được mọi người trân trọng và cám ơn.',
    },
    {
      key: 'heart',
      text: 'Test có tâm: cài thật, dùng thật các chức năng chính, chụp ảnh thao tác thật mỗi ngày. Người được bạn giúp tận tình sẽ nhớ và test lại app của bạn.',
    },
    {
      key: 'feedback',
      text: 'Góp ý app cho mọi người thật chi tiết: lỗi gặp phải, khi nào gặp lỗi, chỗ khó dùng, ý tưởng cải thiện. Nhận xét chi tiết khi đánh giá app, được mọi người trân trọng cám ơn, và còn được cộng thêm điểm.',
    },
  ],
}

/**
 * Answers with figures are template strings, the others plain ones, so a figure added to a plain
 * answer needs backticks or its placeholder appears literally. Signs belong to the wording:
 * rewards have a "+" in front and losses a verb, so the figures have to be positive.
 * `missionStreakDays` is joined with a dash, so 7 and 14 would read "7–14". `pauseReminderHours`
 * counts back from the pause: with 72 hours until the pause and a reminder of 24, the reminder
 * comes after 48 hours. `penaltyPercents` needs a first entry, which serves both as the starting
 * rate and as the one returned to.
 */
export const vietnameseFaq = (f: RuleFigures): readonly FaqEntry[] => [
  {
    question: 'Tôi cần làm gì mỗi ngày?',
    answer: `Mở tab Hôm nay, cài và dùng thật các app trong danh sách, rồi gửi báo cáo kèm ảnh chụp mới cho từng app: ${f.dailyQuota} app mỗi ngày, trước 3 giờ sáng (giờ Việt Nam). Nếu bạn có app, nhớ duyệt cả những báo cáo bạn nhận được.`,
  },
  {
    question: 'Tại sao tôi không thấy app nào trong Hôm nay?',
    answer: 'Hoặc bạn đã test hết, hoặc các app trong danh sách đang đủ người hay tạm dừng. App mới vẫn lên cả ngày nên lát nữa xem lại nha; có ít app hơn thì quota cũng giảm theo. Kiểm tra thêm bộ lọc và kết nối mạng.',
  },
  {
    question: 'Tôi bấm link opt-in nhưng Play Store báo "Không tìm thấy mục"?',
    answer: 'Google phải biết bạn là tester trước đã. Vào Google Group bằng đúng email mà Play Store đang dùng, mở link opt-in, chọn "Become a tester" rồi chờ vài phút. Có nhiều tài khoản Google thì đổi Play Store sang đúng tài khoản. Vẫn không được thì báo "không tải được" trong trang của app.',
  },
  {
    question: 'Điểm được cộng khi nào? Có bị trừ lại không?',
    answer: `Ngay khi bạn nộp báo cáo. Điểm bị trừ lại nếu chủ app từ chối báo cáo trong vòng ${f.reviewHours} giờ, hoặc ngay trong ngày Hội đồng kết luận ảnh bị trùng. Khi đó bạn test lại và nộp báo cáo mới được trong ngày.`,
  },
  {
    question: 'Chuỗi ngày liên tục là gì?',
    answer: `Là số ngày liền bạn gửi báo cáo hợp lệ cho cùng một app. Chuỗi càng dài điểm càng cao: từ ${f.streakPoints.days1To2} điểm lúc đầu đến ${f.streakPoints.days14To15} điểm ở ngày 14–15. Bỏ lỡ một ngày thì tính lại từ đầu; ngày app tạm dừng không tính là bỏ lỡ.`,
  },
  {
    question: 'Tôi bị trừ điểm lúc 3h sáng vì sao?',
    answer: `Hôm trước bạn test chưa đủ quota. Số điểm bị trừ là điểm của bạn × mức phạt × phần còn thiếu, tính cho mỗi app của bạn đang chạy. Mức phạt tăng từ ${f.penaltyPercents[0]}% đến tối đa ${f.penaltyMaxPercent}% theo số ngày thiếu liên tiếp; đủ quota một ngày là về lại ${f.penaltyPercents[0]}%.`,
  },
  {
    question: 'Ảnh của tôi bị gắn "Nghi trùng ảnh"?',
    answer: `Ảnh đó rất giống một ảnh đã nộp: của cùng app trong ${f.sameAppImageDays} ngày hoặc của app khác trong ${f.otherAppImageDays} ngày gần nhất. Hội đồng Người Phán Xử sẽ kết luận trong ${f.councilHours} giờ. Mỗi báo cáo chụp một màn hình khác nhau thì không bị nữa.`,
  },
  {
    question: 'Sao nộp báo cáo báo "Nộp quá nhanh"?',
    answer: `Hai lần nộp phải cách nhau ít nhất ${f.reportMinIntervalSec} giây, để app nào cũng được test thật. Chờ một chút rồi nộp lại; ảnh và nội dung của bạn vẫn còn đó.`,
  },
  {
    question: 'Ảnh bị từ chối vì "chụp quá 24 giờ"?',
    answer: `Ngày lưu trong ảnh đã quá ${f.reportImageMaxAgeHours} giờ. Hãy chụp màn hình mới trong lúc test hôm nay. Nếu ảnh vừa chụp, kiểm tra lại ngày giờ trên máy.`,
  },
  {
    question: 'Tôi đăng nhập tài khoản thứ 2 trên cùng máy thì bị chặn?',
    answer: 'Mỗi thiết bị thuộc về một tài khoản, nên tài khoản thứ 2 chỉ xem được thôi. Hãy đăng nhập lại tài khoản đầu tiên. Nếu không thể, ví dụ bạn mua lại máy cũ, hãy nhắn admin.',
  },
  {
    question: 'Tôi tự test app của mình được không?',
    answer: 'Được, nhưng 0 điểm và không tính vào quota. App của bạn cần người khác test: bạn giúp họ, họ sẽ test lại cho bạn.',
  },
  {
    question: 'Nhóm khác gì Pool?',
    answer: `Ở Pool bạn chọn trong app của tất cả mọi người, ${f.dailyQuota} app mỗi ngày. Trong nhóm, ${f.groupSize} người cài app của nhau và ngày nào cũng test hết, suốt ${f.groupDays} ngày. Chắc chắn đủ tester, nhưng phải cọc 1 thỏi vàng và đừng bỏ ngày nào.`,
  },
  {
    question: 'App của tôi bị ẩn vì "không tải được"?',
    answer: `Có ${f.blockThreshold} người khác nhau không tải được app. Vào Play Console xem closed test có đang chạy không, Google Group có trong danh sách tester không, và đã chọn đủ quốc gia chưa. Sau đó mở lại app; ${f.reopenCooldownHours} giờ mở lại được một lần.`,
  },
  {
    question: 'Làm sao nhận thêm điểm?',
    answer: `Giữ chuỗi ngày, test nhiều hơn quota, viết nhận xét chi tiết (+${f.reviewRewardPoints}), báo cáo cập nhật (+${f.releaseConfirmPoints}), duyệt báo cáo ngay trong ngày (+${f.reviewBonusPoints} mỗi cái) và tham gia nhiệm vụ đặc biệt. Phán xử kỹ trong Hội đồng cũng được điểm.`,
  },
  {
    question: 'Nhiệm vụ đặc biệt là gì?',
    answer: `Là một việc lớn hơn cho một app, với mức thưởng do chủ app đặt: test kỹ, đánh giá, test liên tục ${f.missionStreakDays.join('–')} ngày hoặc test A/B. Bạn cọc bằng mức thưởng và được hoàn khi bài được chấp nhận.`,
  },
  {
    question: 'Tôi gửi nhận xét nhưng chủ app nói không thành công?',
    answer: `Đọc lý do chủ app ghi, sửa bài rồi gửi lại. Nếu chắc chắn mình đã làm đúng yêu cầu, bạn kiện ra Hội đồng Người Phán Xử: bên thua mất ${f.councilDisputePenalty} điểm, bạn thắng thì còn được nhận thưởng.`,
  },
  {
    question: 'Nhiệm vụ trả tiền 💵 là gì? Chốt là gì?',
    answer: 'Là nhiệm vụ đặc biệt trả tiền Việt qua chuyển khoản thay cho điểm. Chốt nghĩa là chủ app đã gửi trước toàn bộ tiền thưởng cho admin giữ, nên chủ app không trả thì bạn vẫn nhận được tiền. Chưa chốt thì bạn tự chịu rủi ro, và máy sẽ hỏi bạn trước khi tham gia.',
  },
  {
    question: 'Bài được duyệt rồi mà chủ app không chuyển khoản thì sao?',
    answer: `Chủ app có ${f.vndOwnerPayDays} ngày kể từ lúc đến hạn trả. Quá hạn thì admin trả cho bạn từ tiền chốt. Không có tiền chốt thì chủ app bị chặn tạo nhiệm vụ trả tiền. Nếu chủ app báo đã chuyển mà bạn chưa nhận được, hãy báo trong ${f.vndConfirmDays} ngày: sau đó coi như đã nhận.`,
  },
  {
    question: 'Ai thấy email của tôi?',
    answer: 'Chỉ có admin. Thành viên khác chỉ thấy tên, ảnh đại diện và app của bạn.',
  },
  {
    question: 'Tôi muốn nghỉ vài ngày thì sao?',
    answer: `Tạm dừng các app của bạn trước khi nghỉ: từ hôm sau, không có app nào đang test thì mỗi ngày bạn chỉ cần test 1 app. Nếu 1 app cũng không test được thì những ngày đó vẫn bị trừ điểm, cho tới khi bạn đã nghỉ test ${f.activeWindowDays} ngày. Chuỗi ngày với app của người khác sẽ tính lại từ đầu; nếu đang ở trong nhóm thì nên test xong đã.`,
  },
  {
    question: 'Vì sao app của tôi tự "Tạm dừng"?',
    answer: `Đã ${f.inactivePauseHours} giờ bạn không có báo cáo hợp lệ nào cho app người khác. Hãy gửi một báo cáo, rồi vào trang app của bạn bấm "Mở lại nhận tester". Máy có nhắc bạn trước ${f.pauseReminderHours} giờ.`,
  },
  {
    question: '"App cần xóa" là gì? Chấm xanh cạnh tên app là gì?',
    answer: '"App cần xóa" là danh sách app bị tạm dừng vì chủ app không còn hoạt động. Máy bạn còn cài app nào trong đó thì gỡ ngay tại đây. Chấm xanh nghĩa là app đã lên production: ai cũng tìm thấy trên Google Play.',
  },
  {
    question: 'Nút ●○○ / ○●○ / ○○● cạnh "App cần test" là gì?',
    answer: 'Nút này cho biết bạn đang xem danh sách nào trong tab Hôm nay. Bấm để qua danh sách tiếp theo: app cần test, app có thưởng thêm, app ưa thích và app production. Vuốt ngang cũng được.',
  },
]
