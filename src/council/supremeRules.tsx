/*
 * Shows the rules for appeals in a dialog, in the user's language. The caller passes the number of
 * votes that closes an appeal and the hours it stays open; both go into a Vietnamese and an
 * English text, and `t` picks one of them. The texts only inform: nothing here enforces a rule, so
 * a rule that changes elsewhere has to be reworded in both.
 */
import { MdAccountBalance } from 'react-icons/md'
import type { Dialogs } from '../ui/controls/dialogs.tsx'
import type { Translate } from '../ui/strings.ts'
import type { AppealInfo } from './supremeCase.ts'

/**
 * Needs only two fields of an appeal's info, so it can be called without a complete one. The
 * promise is the one from `alert`. The line breaks in the texts are plain characters, and
 * `pre-line` keeps them; without it all points would run together in one paragraph. The two
 * functions below are constants, which works because they are called when the dialog opens, after
 * the module has loaded.
 */
export const showSupremeRulesDialog = (t: Translate, { alert }: Dialogs, info: Pick<AppealInfo, 'votesToClose' | 'hours'>): Promise<void> =>
  alert({
    icon: <MdAccountBalance />,
    title: t('Luật Hội đồng Tối cao', 'Supreme Council rules'),
    body: <p style={{ whiteSpace: 'pre-line' }}>{t(vietnameseRules(info), englishRules(info))}</p>,
  })

/**
 * `hours` is the time for voting; the time for filing an appeal is a fixed part of the text. With
 * 9 and 72 the third point says that the appeal closes at 9 votes, or after 72 hours with the
 * votes there are.
 */
const vietnameseRules = ({ votesToClose, hours }: Pick<AppealInfo, 'votesToClose' | 'hours'>) =>
  `Sau khi Hội đồng kết luận, bên thua được kiện tiếp lên Hội đồng Tối cao.

• Ai kiện được: tester bị kết luận "Trùng" / "Chủ app đúng", chủ app bị kết luận "Tester đúng", người phán xử phe thua. Trong 72 giờ sau kết luận; mỗi vụ 1 đơn, ai nộp trước là người kiện. Vụ hòa, vụ thử của hệ thống, vụ ảnh production, vụ của nhiệm vụ Test A/B không kiện được.
• Đặt cọc: 2 lần số điểm bạn đã mất ở vụ đó (không mất điểm nào thì tính theo mức thua của người phán xử). Lật án → nhận lại cọc + đúng bằng cọc. Y án → mất cọc. Hòa / không ai xử → hoàn cọc.
• Ai xử: mọi người, trừ người kiện, tester, chủ app, những người đã phán xử vụ đó và tài khoản cùng máy với họ. Đủ ${votesToClose} người bỏ phiếu thì đóng ngay; hết ${hours} giờ thì xử theo phiếu đã có (1 phiếu cũng xử, 0 phiếu thì giữ án cũ).
• Điểm người xử Tối cao gấp đôi Hội đồng thường.
• Ngang phiếu: bên có người hạng Hội đồng cao nhất thắng; vẫn ngang thì hòa, giữ án cũ.
• Lật án: người phán xử cũ phe thắng bị thu lại điểm thắng và trừ thêm gấp đôi mức thua; phe thua được hoàn điểm đã trừ. Lật thành "Không trùng" / "Tester đúng" thì cảnh báo của lần nộp đó được gỡ; lật thành "Trùng" / "Chủ app đúng" mà chủ app đã từ chối thì tính 1 cảnh báo. Vụ chủ app từ chối: lật thành "Chủ app đúng" thì cảnh báo của chủ app ở vụ đó được gỡ, lật thành "Tester đúng" thì chủ app bị tính 1 cảnh báo.
• Vụ kiện nhiệm vụ: lật thành "Chủ app đúng" thì thu lại thưởng + cọc đã hoàn của bài đó (nhiệm vụ đánh giá bớt 1 sao) và tester bị trừ điểm thua kiện; lật thành "Tester đúng" thì bài được tính thành công và chủ app bị trừ điểm thua kiện.
• Tối cao là cấp cuối, không kiện tiếp.`

/**
 * Matches the Vietnamese text point for point. As an example of the stake: who lost 5 points
 * stakes 10, gets 20 back if the verdict is overturned, has lost 15 in all if it is upheld, and
 * just gets the 10 back after a tie.
 */
const englishRules = ({ votesToClose, hours }: Pick<AppealInfo, 'votesToClose' | 'hours'>) =>
  `After the Council reaches a verdict, the losing side may appeal to the Supreme Council.

• Who can appeal: a tester ruled "Duplicate" / "Owner is right", an owner ruled "Tester is right", and jurors on the losing side. Within 72 hours of the verdict; one appeal per case, first to file is the appellant. Ties, system test cases, production-proof cases and A/B test mission cases cannot be appealed.
• Stake: twice the points you lost in that case (if you lost none, the jurors' losing amount is used). Overturned → stake back plus the same amount. Upheld → the stake is gone. Tie / nobody votes → stake refunded.
• Who judges: everyone except the appellant, the tester, the app owner, the jurors of that case and accounts on the same device as any of them. It closes once ${votesToClose} people vote; after ${hours} hours it is decided on the votes cast (even 1 vote; 0 votes keeps the verdict).
• Supreme jurors win and lose double the regular Council amounts.
• Equal votes: the side with the highest-ranked juror wins; still equal means a tie and the verdict stays.
• Overturned: the original jurors who won give back their win and lose twice the losing amount; those who lost get their points back. Overturned to "Not duplicate" / "Tester is right" clears the strike of that submission; overturned to "Duplicate" / "Owner is right" after an owner rejection counts 1 strike. Owner-rejection cases: overturned to "Owner is right" clears the owner's strike from that case, overturned to "Tester is right" gives the owner 1 strike.
• Mission disputes: overturned to "Owner is right" → the reward and the refunded deposit for that submission are taken back (a review mission also loses 1 star) and the tester loses the dispute penalty; overturned to "Tester is right" → the submission counts as successful and the owner loses the dispute penalty.
• The Supreme Council is final.`
