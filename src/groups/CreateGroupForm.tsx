/*
 * Collects the app, size, minimums, name and password for a new self-run group, then charges for
 * it and opens it. The overview supplies the limits, prices and balances; size, fee and ability to
 * pay are worked out from it on each render, so the slider, the price box and the button agree.
 * Creating runs in a fixed order: check the app, confirm the price, call the backend, refresh the
 * group data, then go to the new group. The small components below hold no form state and report
 * choices upward.
 */
import { type ReactNode, useState } from 'react'
import {
  MdCheckCircle, MdEmojiEvents, MdErrorOutline, MdExpandMore, MdFavorite, MdGroupAdd, MdSell, MdStar, MdWorkspacePremium,
} from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { Button } from '../ui/controls/Button.tsx'
import { Card } from '../ui/controls/Card.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { Content } from '../ui/controls/Page.tsx'
import { Slider } from '../ui/controls/Slider.tsx'
import { TextField } from '../ui/controls/TextField.tsx'
import { useToast } from '../ui/controls/toast.ts'
import { Tooltip } from '../ui/controls/Tooltip.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'
import { plural } from '../ui/strings/english.ts'
import { useBusyAction } from '../ui/useBusyAction.ts'
import { useForm } from '../ui/useForm.ts'
import { useIsMounted } from '../ui/useIsMounted.ts'
import styles from './CreateGroupForm.module.css'
import type { GroupEligibleApp, GroupOverview } from './group.ts'
import { createCustomGroup } from './groupCalls.ts'
import { AlreadyInGroupChip, GroupAppBadge, GroupChip } from './GroupParts.tsx'
import { groupRoutePath, isInAnyGroup, readMinimumField, selfRunCreationFee } from './groupRules.ts'
import { refreshAfterGroupChange } from './groupSources.ts'
import { gemsAndPointsText } from './groupTexts.ts'
import { chooseAppText, PausedChip, pausedAppsToo, pickGroupApp } from './pickGroupApp.tsx'

/**
 * Starting position of the slider, lowered on render if the overview allows fewer members.
 */
const usualSize = 5

export function CreateGroupForm({ overview }: { overview: GroupOverview }) {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  // Asked after the dialog and again after the backend call, since the user may leave the page
  // during either wait.
  const isShown = useIsMounted()
  const { replace } = useNavigation()
  const { showToast } = useToast()
  const { run: runCreateAction, isBusy } = useBusyAction()
  const [chosenSize, setSize] = useState(usualSize)
  const [chosenApp, setApp] = useState<GroupEligibleApp>()
  // Every field is kept as text, even the minimums, so an empty one stays distinct from a typed 0
  // until readMinimumField converts it on submission.
  const { values, field } = useForm({ name: '', password: '', points: '', stars: '', hearts: '', gold: '' }, {})

  const { eligibleApps, customGems: gems, customCancelDays: days, myGems, myPoints } = overview
  // Keeps the slider's range valid: its minimum is 2, so a customMax of 1 gives the range 2 to 2
  // and not an upper end below the lower one.
  const most = Math.max(overview.customMax, 2)
  // The wish stays in state and is capped here, so a changed limit needs no effect to correct it.
  // With a customMax of 4 the initial 5 becomes 4; if the limit later rises to 8, the untouched
  // wish of 5 shows again. Use this value, not chosenSize, for prices and the call.
  const size = Math.min(chosenSize, most)
  // A sole eligible app counts as chosen without a tap. With several or none it stays undefined
  // until the user picks, which keeps the button disabled.
  const app = chosenApp ?? (eligibleApps.length === 1 ? eligibleApps[0] : undefined)
  // Depends on the size, so the fee moves along with the slider.
  const points = selfRunCreationFee(overview, size)
  const price = gemsAndPointsText(gems, points, t)
  // Both balances must cover their part, and an exact match is enough: 100 points pay a fee of
  // 100.
  const canPay = myGems >= gems && myPoints >= points
  const isSeated = isInAnyGroup(overview)

  async function create() {
    // The button is already disabled without an app; this check also lets TypeScript treat the app
    // as set in the dialog text and the call below.
    if (!app) {
      showToast(chooseAppText(t), { error: true })
      return
    }
    // Asked before anything is sent, because creating takes the fee up front. The text repeats the
    // capped size and the same price that the button shows, and mentions lost gems only if the fee
    // includes some.
    const isSure = await dialogs.confirm({
      title: t('Tạo nhóm tự lập?', 'Create a self-run group?'), confirmLabel: t('Trả phí & tạo', 'Pay & create'),
      body: (
        <p className={styles.lines}>
          {t(
            `Nhóm ${size} người với app "${app.name}". Trả trước ${price}.\n\n`
            + `Chưa bắt đầu mà hủy: mỗi ngày mất 1/${days} phí điểm, qua ngày thứ ${days} máy tự hủy và không hoàn.${gems > 0 ? ' Ngọc không hoàn.' : ''}`,
            `A ${size}-member group with "${app.name}". Pay ${price} up front.\n\n`
            + `Cancel before it starts: you lose 1/${days} of the points each day; after day ${days} it is cancelled with no refund.${gems > 0 ? ' Gems are not refunded.' : ''}`,
          )}
        </p>
      ),
    })
    // Leaving the page while the dialog is open counts as a no, so nobody pays for a form that
    // they can no longer see.
    if (!isSure || !isShown()) return
    // Starts after the confirmation, so the busy state covers the backend call and not the time
    // spent reading the dialog.
    await runCreateAction(async () => {
      const groupId = await createCustomGroup({
        appId: app.id, size, title: values.name, password: values.password, minPoints: readMinimumField(values.points),
        minStars: readMinimumField(values.stars), minHearts: readMinimumField(values.hearts), minGold: readMinimumField(values.gold),
      })
      // Comes before the check for a closed page: the group exists by now, and other screens need
      // fresh data even if the user has left this one.
      refreshAfterGroupChange(scope)
      if (!isShown()) return
      showToast(t('Đã tạo nhóm — mời bạn bè vào nha', 'Group created — invite your friends'))
      // Replaces the form in the navigation history, so going back does not land on a filled-in
      // form for a group that already exists.
      replace(groupRoutePath(groupId))
    })
  }

  return (
    <Content className={styles.form}>
      {isSeated && <p><AlreadyInGroupChip /></p>}
      <h2 className="title-medium">{t('App đem vào nhóm', 'App to bring')}</h2>
      <AppTile app={app} apps={eligibleApps} onChoose={setApp} />

      <h2 className={`title-medium ${styles.size}`}>
        {t('Số người (cả bạn)', 'Members (including you)')}
        <b>{t(`${size} người`, `${size} ${plural(size, 'person', 'people')}`)}</b>
      </h2>
      <Slider label={t('Số người (cả bạn)', 'Members (including you)')} min={2} max={most} value={size} onChange={(value) => setSize(Math.round(value))} />
      <PriceBox overview={overview} points={points} canPay={canPay} />

      <h2 className="title-medium">{t('Mức tối thiểu để vào nhóm', 'Minimum to join')}</h2>
      <p className="body-medium muted">{t('Để trống = không đòi.', 'Leave empty for none.')}</p>
      <div className={styles.least}>
        <MinimumField {...field('points')} icon={<MdEmojiEvents />} label={t('Điểm', 'Points')} />
        <MinimumField {...field('stars')} icon={<MdStar />} label={t('Sao ⭐', 'Stars ⭐')} />
        <MinimumField {...field('hearts')} icon={<MdFavorite />} label={t('Tim ❤️', 'Hearts ❤️')} />
        <MinimumField {...field('gold')} icon={<MdWorkspacePremium />} label={t('Thỏi vàng', 'Gold bars')} />
      </div>

      <h2 className="title-medium">{t('Tên nhóm & mật mã', 'Name & password')}</h2>
      <TextField {...field('name')} label={t('Tên nhóm (không bắt buộc)', 'Group name (optional)')} maxLength={60} autoCapitalize="sentences" />
      <TextField
        {...field('password')} type="password" autoComplete="off" maxLength={32}
        label={t('Mật mã (không bắt buộc)', 'Password (optional)')}
        eyeTooltip={t('4–32 ký tự. Có mật mã thì người vào phải nhập đúng.', '4–32 characters. Members must enter it to join.')}
      />
      <Button icon={<MdGroupAdd />} busy={isBusy()} disabled={isSeated || !app || !canPay} onClick={() => void create()}>
        {t(`Tạo nhóm · ${price}`, `Create · ${price}`)}
      </Button>
    </Content>
  )
}

interface AppTileProps {
  app: GroupEligibleApp | undefined
  apps: readonly GroupEligibleApp[]
  onChoose: (app: GroupEligibleApp) => void
}

/**
 * Shows the chosen app, or a prompt to choose one. The parent owns the choice, so a sole app that
 * it preselects appears here without a tap.
 */
function AppTile({ app, apps, onChoose }: AppTileProps) {
  const t = useText()
  const dialogs = useDialogs()
  async function choose() {
    const picked = await pickGroupApp(dialogs, apps, { alwaysAsk: true })
    // Closing the picker without a choice keeps the app that was chosen before.
    if (picked) onChoose(picked)
  }
  // Seen as the subtitle while no app is chosen. With an empty list it explains why, and the tile
  // then has no tap action, as there would be nothing to pick from.
  const hint = apps.length === 0 ? t('Chưa có app nào đang nhận tester', 'No app is taking testers yet') : pausedAppsToo(t)
  return (
    <Card flush>
      <ListTile
        icon={<GroupAppBadge iconUrl={app?.iconUrl} name={app?.name ?? ''} size={40} />}
        title={<span className={styles.line}>{app?.name ?? chooseAppText(t)}</span>}
        subtitle={<span className={styles.line}>{app?.packageName ?? hint}</span>}
        trailing={<>{app && <PausedChip app={app} />}<MdExpandMore /></>}
        onClick={apps.length === 0 ? undefined : () => void choose()}
      />
    </Card>
  )
}

interface PriceBoxProps {
  overview: GroupOverview
  /**
   * The whole points fee, creation and seats together, not the user's balance.
   */
  points: number
  canPay: boolean
}

/**
 * Splits the points fee for the tooltip and sets it against the user's balances. The parent passes
 * the total and the verdict, so the chip's colour cannot disagree with the button.
 */
function PriceBox({ overview, points, canPay }: PriceBoxProps) {
  const t = useText()
  const { customGems: gems, customPoints, customSeatStep: step, myGems, myPoints } = overview
  // The seats' share is what remains after the fixed part: a total of 150 with 100 customPoints
  // reads as 100 to create plus 50 for seats.
  const seats = points - customPoints
  const price = gemsAndPointsText(gems, points, t)
  return (
    <div className={styles.price}>
      <MdSell />
      <div>
        <Tooltip
          onTap
          text={t(
            `${customPoints} điểm tạo nhóm + ${seats} điểm chỗ (người thứ k tốn ${step}·k điểm)`,
            `${customPoints} points to create + ${seats} points for seats (member k costs ${step}·k)`,
          )}
        >
          <b>{t(`Phí: ${price}`, `Fee: ${price}`)}</b>
        </Tooltip>
        <GroupChip
          icon={canPay ? <MdCheckCircle /> : <MdErrorOutline />} tone={canPay ? undefined : 'danger'}
          label={gems > 0
            ? t(`Bạn có ${myGems} ngọc · ${myPoints} điểm`, `You have ${myGems} gems · ${myPoints} points`)
            : t(`Bạn có ${myPoints} điểm`, `You have ${myPoints} points`)}
        />
      </div>
    </div>
  )
}

interface MinimumFieldProps {
  label: string
  icon: ReactNode
  value: string
  onChange: (value: string) => void
}

/**
 * Filters while typing, so the form holds at most seven digits and no sign or separator: "1.500"
 * is stored as "1500" and "-20" as "20". Clearing the field gives an empty string, which stands
 * for no minimum.
 */
const MinimumField = ({ onChange, ...field }: MinimumFieldProps) => (
  <TextField {...field} inputMode="numeric" onChange={(typed) => onChange(typed.replaceAll(/\D/g, '').slice(0, 7))} />
)
