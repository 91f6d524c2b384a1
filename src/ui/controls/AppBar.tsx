import { type ReactNode, useContext } from 'react'
import { MdArrowBack } from 'react-icons/md'
import { useTitleFocus } from '../focus.ts'
import { NavigationContext } from '../navigation.ts'
import { useText } from '../strings.ts'
import { IconButton } from './IconButton.tsx'
import styles from './AppBar.module.css'

interface AppBarProps {
  title?: ReactNode
  actions?: ReactNode
  /** The back button; without this it shows whenever there is a page below. */
  back?: boolean
  /** In place of the back button. */
  leading?: ReactNode
}

/** As the device's back button does, so that a view which handles "back" is asked first. */
const goBack = () => window.history.back()

export function AppBar({ title, actions, back, leading }: AppBarProps) {
  const t = useText()
  const navigation = useContext(NavigationContext)
  const bar = useTitleFocus<HTMLElement>()
  const showsBack = back ?? navigation?.canPop() ?? false
  return (
    <header ref={bar} className={styles.bar}>
      {leading ?? (showsBack && (
        <IconButton icon={<MdArrowBack />} label={t('Quay lại', 'Back')} className={styles.back} onClick={goBack} />
      ))}
      <div className={styles.title}>{typeof title === 'string' ? <AppBarTitle>{title}</AppBarTitle> : title}</div>
      {actions !== undefined && <div className={styles.actions}>{actions}</div>}
    </header>
  )
}

const AppBarTitle = ({ children, subtitle }: { children: ReactNode; subtitle?: ReactNode }) => (
  <>
    <h1 className="title-large ellipsis">{children}</h1>
    {subtitle !== undefined && <p className="body-small muted ellipsis">{subtitle}</p>}
  </>
)
