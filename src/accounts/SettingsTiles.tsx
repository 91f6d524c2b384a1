/*
 * Provides two settings entries, one for appearance and one for language, each opening a sheet.
 * The tiles and sheets read the same settings atom, so a choice made in a sheet shows in the tile
 * without being passed back. Changes are written through setters that take the scope. Picking a
 * theme or language closes its sheet, while the display switches leave it open.
 */
import { useAtomValue } from 'jotai'
import type { ReactNode } from 'react'
import {
  MdAutoAwesome, MdBlurOn, MdBrightnessAuto, MdChevronRight, MdCleaningServices, MdDarkMode, MdLanguage, MdLightMode,
  MdOutlineBugReport, MdOutlineCheckCircle, MdOutlineSmartphone, MdOutlineVerified,
} from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { isGuestProvider } from '../backend/session.ts'
import {
  appSettingsProvider, type Language, setAppLocale, setThemeMode, setUiToggle, type ThemeMode,
} from '../backend/settings.ts'
import { isUiToggleOn, type UiToggle } from '../core/kinds.ts'
import { DialogBody } from '../ui/controls/DialogBody.tsx'
import { useDialogs } from '../ui/controls/dialogs.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { RadioList } from '../ui/controls/RadioList.tsx'
import { SwitchTile } from '../ui/controls/Switch.tsx'
import { type Translate, useText } from '../ui/strings.ts'
import styles from './SettingsTiles.module.css'

/**
 * Typed as a Record over ThemeMode, so a new mode does not compile until it has an icon here. The
 * titles below work the same way.
 */
const themeIcons: Record<ThemeMode, ReactNode> = {
  system: <MdBrightnessAuto />, light: <MdLightMode />, dark: <MdDarkMode />,
}
/**
 * A function and not a constant, because the titles depend on the language at the time of
 * rendering.
 */
const themeTitles = (t: Translate): Record<ThemeMode, string> => ({
  system: t('Theo hệ thống', 'System'), light: t('Sáng', 'Light'), dark: t('Tối', 'Dark'),
})
/**
 * Sets the order of the choices. Unlike the two records, this list still compiles if a mode is
 * left out, so a new one has to be added by hand.
 */
const themeModes: readonly ThemeMode[] = ['system', 'light', 'dark']

/** Theme and display switches, behind one entry of a list. */
export function AppearanceTile() {
  const t = useText()
  const { openSheet } = useDialogs()
  const { themeMode } = useAtomValue(appSettingsProvider)
  return (
    <ListTile
      icon={themeIcons[themeMode]}
      title={t('Giao diện', 'Appearance')}
      subtitle={themeTitles(t)[themeMode]}
      trailing={<MdChevronRight />}
      onClick={() => void openSheet((close) => <AppearanceSheet onClose={close} />)}
    />
  )
}

/**
 * Reads the theme itself instead of getting it from the tile, so the open sheet follows the stored
 * setting.
 */
function AppearanceSheet({ onClose }: { onClose: () => void }) {
  const t = useText()
  const scope = useScope()
  const { themeMode } = useAtomValue(appSettingsProvider)
  const titles = themeTitles(t)
  return (
    <DialogBody title={t('Giao diện', 'Appearance')}>
      <RadioList
        label={t('Giao diện', 'Appearance')}
        value={themeMode}
        options={themeModes.map((mode) => ({
          value: mode, label: <span className={styles.option}>{themeIcons[mode]}{titles[mode]}</span>,
        }))}
        onChange={(mode) => {
          // The choice is stored at once; there is no separate confirm step, and closing the sheet
          // in another way changes nothing.
          setThemeMode(scope, mode)
          onClose()
        }}
      />
      <DisplaySwitches />
    </DialogBody>
  )
}

/**
 * One row of the display section; toggle is both the setting it switches and its React key, so it
 * must not occur twice in the list.
 */
interface DisplaySwitch {
  toggle: UiToggle
  /**
   * Left out means that guests do not see the row. The type allows only true, so there is one way
   * to say no.
   */
  forGuests?: true
  icon: ReactNode
  title: string
  subtitle: string
}

/**
 * The order here is the order on screen. Three of the seven rows, dropAnimation, testedToday and
 * chipAnimation, are marked for guests; the other four appear only for members.
 */
const displaySwitches = (t: Translate): readonly DisplaySwitch[] => [
  {
    toggle: 'testerDevice',
    icon: <MdOutlineSmartphone />,
    title: t('Máy của người test', "Tester's device"),
    subtitle: t(
      'Trên báo cáo app của bạn, vd samsung SM-S936B (Android 16)',
      'On reports for your apps, e.g. samsung SM-S936B (Android 16)',
    ),
  },
  {
    toggle: 'cleanupButton',
    icon: <MdCleaningServices />,
    title: t('Nút chổi (dọn app)', 'Broom button (clean up apps)'),
    subtitle: t('Trên thanh trên cùng tab Hôm nay', 'In the Today tab top bar'),
  },
  {
    toggle: 'bugButton',
    icon: <MdOutlineBugReport />,
    title: t('Nút con bọ (báo lỗi)', 'Bug button (report a bug)'),
    subtitle: t('Tắt thì hiện nút tải lại thay vào', 'When off, a reload button shows instead'),
  },
  {
    toggle: 'dropAnimation',
    forGuests: true,
    icon: <MdAutoAwesome />,
    title: t('Hiệu ứng điểm rớt xuống', 'Falling points effect'),
    subtitle: t(
      'Gồm cả ngọc rớt, tiếng kèm theo và khung xanh báo nộp thành công',
      'Includes falling gems, their sounds and the green "submitted" banner',
    ),
  },
  {
    toggle: 'testedToday',
    forGuests: true,
    icon: <MdOutlineCheckCircle />,
    title: t('App đã test hôm nay', 'Apps tested today'),
    subtitle: t('Trong danh sách tab Hôm nay', 'In the Today tab lists'),
  },
  {
    toggle: 'staffChip',
    icon: <MdOutlineVerified />,
    title: t('Thẻ "Nhân viên kiểm thử"', '"Tester staff" chip'),
    subtitle: t('Ở tab App của tôi', 'In the My apps tab'),
  },
  {
    toggle: 'chipAnimation',
    forGuests: true,
    icon: <MdBlurOn />,
    title: t('Đồng chip xoay', 'Spinning chip'),
    subtitle: t('Ở thẻ ủng hộ và bảng xếp hạng', 'On the donate card and the leaderboard'),
  },
]

/**
 * Filters the rows by the session: a member gets all seven, a guest the three marked ones. Hiding
 * a row does not change its stored setting.
 */
function DisplaySwitches() {
  const t = useText()
  const scope = useScope()
  // The state goes through isUiToggleOn and is not read from the settings directly, so the rule
  // for what counts as on stays in one place.
  const settings = useAtomValue(appSettingsProvider)
  const isGuest = useAtomValue(isGuestProvider)
  return (
    <>
      <h3 className={styles.heading}>{t('Hiển thị', 'Display')}</h3>
      {displaySwitches(t).filter(({ forGuests }) => forGuests || !isGuest).map(({ toggle, icon, title, subtitle }) => (
        <SwitchTile
          key={toggle} icon={icon} title={title} subtitle={subtitle}
          checked={isUiToggleOn(settings, toggle)} onChange={(isOn) => setUiToggle(scope, toggle, isOn)}
        />
      ))}
    </>
  )
}

/**
 * Kept out of the translation on purpose of use: each language is named in itself, so readers can
 * find theirs whatever language the app is showing.
 */
const languageNames = { vi: 'Tiếng Việt', en: 'English' }

/**
 * Without a stored locale the subtitle says that the system decides, and does not name the
 * language that results.
 */
export function LanguageTile() {
  const t = useText()
  const { openSheet } = useDialogs()
  const { locale } = useAtomValue(appSettingsProvider)
  return (
    <ListTile
      icon={<MdLanguage />}
      title={t('Ngôn ngữ', 'Language')}
      subtitle={locale ? languageNames[locale] : t('Theo hệ thống', 'System default')}
      trailing={<MdChevronRight />}
      onClick={() => void openSheet((close) => <LanguageSheet onClose={close} />)}
    />
  )
}

/**
 * Offers the system default beside the two languages. The settings express that default as a
 * missing locale, while the radio list needs a value for each option, so the sheet converts in
 * both directions.
 */
function LanguageSheet({ onClose }: { onClose: () => void }) {
  const t = useText()
  const scope = useScope()
  const { locale } = useAtomValue(appSettingsProvider)
  // Typed by Language plus the extra value for the default, so a code that is not a Language does
  // not compile.
  const options: readonly { value: Language | ''; label: string }[] = [
    { value: '', label: t('Theo hệ thống', 'System default') },
    { value: 'vi', label: languageNames.vi },
    { value: 'en', label: languageNames.en },
  ]
  return (
    <DialogBody title={t('Ngôn ngữ', 'Language')}>
      <RadioList
        label={t('Ngôn ngữ', 'Language')}
        value={locale ?? ''}
        options={options}
        onChange={(code) => {
          // The default is turned back into undefined before it is stored; 'vi' and 'en' pass
          // through unchanged.
          setAppLocale(scope, code === '' ? undefined : code)
          onClose()
        }}
      />
    </DialogBody>
  )
}
