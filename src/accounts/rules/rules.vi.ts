/*
 * Builds the Vietnamese rule book from the same figures as the English one, so both quote
 * identical amounts after an administrator changes a setting. Sections and items stand in the same
 * order as in englishRules, because rules.test.ts compares them pair by pair. Sentences are
 * written freely within that frame: the test looks at the numbers they contain, not at their
 * wording or the order of the numbers. Sentences about gems pass through whileGemsCount at the
 * same places as in English, so the two lists shrink together when gems are switched off.
 */
import { formatVnd } from '../../core/formats.ts'
import type { RuleSection } from './content.ts'
import { missionDayFees, releaseCooldownDays, type RuleFigures, whileGemsCount } from './figures.ts'

/**
 * Numbers above 2 must appear as digits here wherever the English item has digits: "7/7 phiếu"
 * matches "7 of 7 votes", but a spelled-out seven would fail the test. Smaller ones may be words.
 * Any new mention of "ngọc" needs whileGemsCount or a check of perkReportsPerSlot, or it would
 * remain while gems are off. Joining penaltyPercents with "%, " puts the sign between values
 * alone, so the template adds the last one: 1, 3 and 5 become "1%, 3%, 5%…". Pairs such as
 * selfRunSize [2, 20] are joined with a dash and read "2–20".
 */
export const vietnameseRules = (f: RuleFigures): readonly RuleSection[] => [
  {
    title: '1. Mục đích',
    items: [
      `Google Play chỉ cho nhà phát triển mới phát hành app khi có ${f.storeTesters} tester cài app liên tục ${f.storeDays} ngày. Ở đây các nhà phát triển test app cho nhau, để ai cũng đủ tester.`,
      'Hãy test app người khác như bạn muốn người ta test app mình: dùng thật, góp ý thật.',
    ],
  },
  {
    title: '2. Cách tham gia',
    items: [
      `Đọc và đồng ý luật chơi trong Hồ sơ: +${f.onboarding.rules} điểm (không bắt buộc).`,
      `Vào Google Group bằng đúng email bạn dùng trên Play Store: +${f.onboarding.group} điểm. Máy tự xác nhận trong vòng ${f.groupVerifyMinutes} phút.`,
      `Đăng app của bạn, với Google Group là danh sách tester của bản closed test: +${f.onboarding.app} điểm khi được xác nhận.`,
      `Gửi báo cáo test hợp lệ đầu tiên: +${f.onboarding.report} điểm.`,
      `Bấm "Đã hiểu" đủ bốn ý của câu "Làm sao để app tôi được test?" trong tab Hỏi đáp: +${f.onboarding.faq} điểm.`,
      'Mỗi phần thưởng trên chỉ nhận 1 lần, và mỗi thiết bị chỉ 1 tài khoản được nhận.',
    ],
  },
  {
    title: '3. Điểm khi test',
    items: [
      `Mỗi báo cáo hợp lệ trong ngày được điểm theo chuỗi ngày test app đó: ngày 1–2: ${f.streakPoints.days1To2} điểm, ngày 3–8: ${f.streakPoints.days3To8}, ngày 9–13: ${f.streakPoints.days9To13}, ngày 14–15: ${f.streakPoints.days14To15}, từ ngày 16: ${f.streakPoints.fromDay16}.`,
      'Bỏ lỡ một ngày thì chuỗi của app đó tính lại từ ngày 1. Những ngày app tạm dừng không làm đứt chuỗi.',
      'Mỗi người gửi 1 báo cáo cho mỗi app trong một ngày.',
      `Chủ app có ${f.reviewHours} giờ để duyệt hoặc từ chối. Không duyệt thì báo cáo tự động được chấp nhận.`,
      `Chủ app duyệt ngay trong ngày báo cáo được gửi (trước 3 giờ sáng hôm sau, giờ Việt Nam) được +${f.reviewBonusPoints} điểm mỗi báo cáo.`,
      'Tự test app của mình được 0 điểm.',
    ],
  },
  {
    title: '4. Quota mỗi ngày & phạt',
    items: [
      `Mỗi ngày test ${f.dailyQuota} app của người khác. Có ít app hơn thì quota giảm theo; bạn không có app nào đang test thì chỉ cần 1.`,
      `Thiếu quota thì bị trừ: tổng điểm × mức phạt × phần quota còn thiếu. Mức phạt tăng theo số ngày thiếu liên tiếp (${f.penaltyPercents.join('%, ')}%… tối đa ${f.penaltyMaxPercent}%), đủ quota một ngày thì về lại ${f.penaltyPercents[0]}%. Số điểm bị trừ nhân với số app của bạn đang chạy hôm đó.`,
      'Các tài khoản trên cùng một máy được tính là một người.',
      `Chỉ phạt khi bạn có app đang test, hoặc có test trong ${f.activeWindowDays} ngày gần nhất.`,
      `Một ngày kết thúc lúc 3 giờ sáng (giờ Việt Nam) và được chốt lúc ${f.dayCloses}. Máy nhắc bạn lúc ${f.reminders.join(' và ')}.`,
      `${f.inactivePauseHours} giờ không có báo cáo hợp lệ nào cho app người khác thì mọi app của bạn bị tạm dừng. Máy nhắc trước ${f.pauseReminderHours} giờ.`,
    ],
  },
  {
    title: '5. Ảnh chụp & Hội đồng Người Phán Xử',
    items: [
      `Ảnh chụp được so với ảnh của cùng app trong ${f.sameAppImageDays} ngày và của các app khác trong ${f.otherAppImageDays} ngày gần nhất. Mỗi tuần nên chụp ${f.weeklyScreens} màn hình khác nhau cho mỗi app.`,
      `Ảnh nghi trùng được đưa ra Hội đồng Người Phán Xử. Vụ đóng khi đủ ${f.councilVotesToClose} phiếu hoặc sau ${f.councilHours} giờ; kết luận "Trùng" cần ít nhất ${f.councilMinDupVotes} phiếu.`,
      `Phiếu của top ${f.councilTopVoteN} Người Phán Xử được nhân ${f.councilTopVoteWeight}. Bảng xếp hạng Hội đồng tính theo số vụ thắng − 2 × số vụ thua.`,
      `Bỏ phiếu đúng bên thắng +${f.councilWinBonus} điểm, bên thua −${f.councilWrongPenalty}. Hòa hoặc thiếu phiếu thì mỗi người bỏ phiếu −${f.councilTiePenalty}.`,
      `Chủ app từ chối báo cáo mà hội đồng đồng ý thì tester nhận 1 cảnh báo; hội đồng không đồng ý thì chủ app nhận 1 cảnh báo. Cảnh báo hết hạn sau ${f.councilStrikeDays} ngày; đủ ${f.councilStrikes} cảnh báo thì tài khoản bị khóa ${f.strikeLockHours} giờ.`,
      `Người khác có thể bảo lãnh để gỡ cảnh báo cho bạn: cần ${f.vouchPercent}% số điểm của bạn, ít nhất ${f.vouchMinPoints} điểm; mỗi người góp từ ${f.vouchMinGift} điểm.`,
      `Góp một thỏi vàng thì số điểm bảo lãnh còn thiếu giảm một nửa. Mỗi người trong top ${f.vouchJudges} của Hội đồng được tăng hoặc giảm ${f.vouchJudgePercent}% một lần.`,
      `Bạn có thể kiện lên Hội đồng Tối cao trong ${f.appealHours} giờ. Cọc gấp đôi số điểm đã mất, vụ đóng khi đủ ${f.appealVotes} phiếu, thắng thua đều tính gấp đôi.`,
      `Hội đồng cũng xét ảnh chứng minh app được lên production: trong ${f.productionDays} ngày, cần ${f.productionVotes}/${f.productionVotes} phiếu đồng ý.`,
    ],
  },
  {
    title: '6. Chế độ nhóm',
    items: [
      `Chưa vào nhóm thì bạn ở trong Pool, mỗi ngày test ${f.dailyQuota} app. App bị ẩn khi có ${f.blockThreshold} người khác nhau báo "không tải được". App đã đủ ${f.fullTesters} tester trong ngày thì xuống cuối danh sách và chỉ trả ${f.fullTestersPercent}% điểm.`,
      `Vào nhóm thì ${f.groupSize} người test app cho nhau trong ${f.groupDays} ngày. Cọc 1 thỏi vàng; lúc nhóm bắt đầu mỗi người được tặng 1 thỏi (tối đa ${f.maxGoldGift}).`,
      `Phá nhóm thì mất cọc, bị trừ thêm ${f.brokenGroupBars} thỏi vàng và lần sau phải cọc ${f.brokenGroupBars} thỏi.`,
      `Từ ${f.groupEarlyMin} người đang đợi trở lên, mọi người có thể biểu quyết bắt đầu sớm.`,
      `Nhóm vừa lập xong, bạn có ${f.groupInstallHours} giờ để cài app của mọi thành viên.`,
      `Nhóm Mầm non không cần cọc. Ai theo đến cùng được +1 thỏi vàng khi nhóm xong (tối đa ${f.maxGoldGift}).`,
      `Bạn cũng có thể tự lập nhóm ${f.selfRunSize.join('–')} người. Phí: ${f.perkReportsPerSlot > 0 ? `${f.selfRunGems} ngọc + ` : ''}${f.selfRunPoints} điểm + ${f.selfRunSeatStep}·k điểm cho người thứ k. Hủy khi chưa bắt đầu thì mỗi ngày mất 1/${f.selfRunCancelDays} số điểm; qua ngày thứ ${f.selfRunCancelDays} nhóm tự hủy.`,
      `Nhóm tan rã khi quá bán thành viên đồng ý trong ${f.groupVoteHours} giờ. Hết ${f.groupDays} ngày, mọi người đánh giá app của nhau 1–5 sao.`,
    ],
  },
  {
    title: '7. Tên hiển thị & riêng tư',
    items: [
      `Đổi tên lần đầu miễn phí; từ lần sau tốn ${f.renamePercent}% số điểm.`,
      `Tên dài ${f.nameLength.join('–')} ký tự và không được trùng với người khác.`,
      `Tên của top ${f.glowRanks} trong tuần sẽ phát sáng suốt tuần sau: hạng 1 sáng toàn bộ, mỗi hạng sau bớt 10% (hạng ${f.glowRanks} sáng 10%, ít nhất một chữ cái).`,
      'Người khác thấy tên, ảnh đại diện và app của bạn. Chỉ admin thấy email của bạn.',
    ],
  },
  {
    title: '8. Thưởng thêm',
    items: [
      `Chủ app có thể tặng tester 1–${f.maxGift} điểm để cảm ơn, ${f.giftCooldownDays} ngày một lần cho cùng một người.`,
      `Chứng minh app của bạn đã xong closed test: +${f.completionProofPoints} điểm, mỗi app 1 lần.`,
      `Viết nhận xét chi tiết cho một app: +${f.reviewRewardPoints} điểm, mỗi app 1 lần.`,
      `Chủ app được thông báo bản mới nhiều nhất ${releaseCooldownDays(f)} ngày một lần.`,
      `Cập nhật bản mới rồi gửi báo cáo cập nhật trong ${f.releaseConfirmDays} ngày: +${f.releaseConfirmPoints} điểm, mỗi phiên bản 1 lần.`,
      `Chủ app có thể bật thưởng thêm mỗi ngày cho tester. Muốn bật cần có số điểm gấp ${f.bonusBalanceFactor} lần tổng thưởng mỗi ngày.`,
      `Ngoài điểm thưởng, phí bật là ${f.appBonusFeeFixed} điểm + ${f.appBonusFeePercent}% mỗi ngày.`,
      `App đã lên production vẫn mở nhận tester được, phí ${f.productionDayFee} điểm mỗi ngày.`,
    ],
  },
  {
    title: '9. Nhiệm vụ đặc biệt',
    items: [
      `Trong nhiệm vụ đặc biệt, ${f.missionPeople.join('–')} người làm một việc lớn hơn cho một app: test kỹ, đánh giá, test liên tục hoặc test A/B.`,
      'Test A/B cần số người lẻ để luôn có một bên thắng.',
      `Test liên tục kéo dài ${f.missionStreakDays.join('–')} ngày liền.`,
      `Mức thưởng mỗi ngày thấp nhất là trung bình của ${f.missionTopRewards} mức thưởng cao nhất đang chạy, và ít nhất ${f.missionMinReward} điểm.`,
      `Phí là ${f.missionFeePercent}% mức thưởng, cộng ${missionDayFees(f)} điểm cho ngày thứ nhất, thứ hai, thứ ba…`,
      `Muốn tạo nhiệm vụ, bạn phải có số điểm gấp ${f.missionMinPointsX} lần chi phí.`,
      ...whileGemsCount(f, `Mỗi nhiệm vụ dùng 1 chỗ và 1 ngọc. Cứ ${f.perkReportsPerSlot} báo cáo bạn gửi thì được thêm 1 chỗ và 1 ngọc.`),
      `Nhiệm vụ mới được đăng vào lúc ngẫu nhiên trong ${f.missionPublishHours} giờ, hoặc đăng ngay với ${f.missionInstantFee} điểm.`,
      `Muốn tham gia, bạn cần có báo cáo hợp lệ trong ${f.missionEligibleDays} ngày gần nhất. Tài khoản mới cần đủ ${f.missionNewcomerReports} báo cáo.`,
      'Tham gia phải cọc bằng mức thưởng. Bài được chấp nhận thì được hoàn cọc.',
      `Chủ app xác nhận bài của bạn trong ${f.missionReviewHours} giờ; quá giờ thì bài tự động được chấp nhận.`,
      `Bài bị từ chối thì bạn sửa lại hoặc kiện ra Hội đồng. Bên thua kiện mất ${f.councilDisputePenalty} điểm.`,
      `Người phán xử vụ kiện nhiệm vụ thắng +${f.councilMissionWinBonus} điểm, thua −${f.councilMissionWrongPenalty}, hòa −${f.councilTiePenalty}.`,
      `Nhiệm vụ trả tiền 💵 trả tiền thật cho ${f.vndPeople.join('–')} người; test A/B cần số người lẻ, từ ${f.vndAbMinPeople}.`,
      `Tiền thưởng là bội số ${formatVnd(f.vndRewardStep)}, trong mức admin cho phép.`,
      ...whileGemsCount(f, 'Tạo nhiệm vụ trả tiền tốn 1 ngọc.'),
      `Miễn phí ngày trong ${f.vndDayFeeFreeDays} ngày đầu; sau đó mỗi ngày tốn thêm ${formatVnd(f.vndDayFeeStep)} so với ngày trước.`,
      ...whileGemsCount(f, `Chủ app có thể yêu cầu tester cọc 1–${f.vndMaxStakeGems} ngọc.`),
      `Để được trả tiền, tài khoản nhận tiền của bạn phải giữ nguyên ${f.vndAccountStableDays} ngày.`,
      `Sau đó chủ app có ${f.vndOwnerPayDays} ngày để chuyển khoản.`,
      `Nhận được tiền thì bấm "Đã nhận". Bạn im lặng ${f.vndConfirmDays} ngày thì coi như đã nhận.`,
    ],
  },
  {
    title: '10. Cấm',
    items: [
      'Dùng nhiều tài khoản trên một thiết bị. Trên máy ảo bạn chỉ xem được thôi.',
      `Nộp ảnh cũ: ảnh chụp quá ${f.reportImageMaxAgeHours} giờ bị từ chối. Hai lần nộp báo cáo cách nhau ít nhất ${f.reportMinIntervalSec} giây.`,
      `Báo "không tải được" cho vui, hoặc mở lại app vẫn chưa tải được: app bị ẩn chỉ mở lại được ${f.reopenCooldownHours} giờ một lần.`,
    ],
  },
]
