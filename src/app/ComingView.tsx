/*
 * Shows a notice that a part of the application is still to come, either inside another page or as
 * a page of its own.
 */
import { MdOutlineConstruction } from 'react-icons/md'
import { EmptyStateView } from '../ui/controls/EmptyStateView.tsx'
import { Page } from '../ui/controls/Page.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'

/** In the place of what the application doesn't have yet. */
export function ComingView({ onLeave }: { onLeave?: () => void }) {
  // Without onLeave the label is undefined as well, so label and handler are given or missing
  // together.
  const t = useText()
  return (
    <EmptyStateView
      icon={<MdOutlineConstruction />}
      title={t('Phần này sắp có', 'This is on its way')}
      subtitle={t('Bản cập nhật tới sẽ có phần này.', 'It comes with one of the next updates.')}
      actionLabel={onLeave && t('Về trang chính', 'Go to home')}
      onAction={onLeave}
    />
  )
}

export function ComingPage() {
  const t = useText()
  // The back button depends on there being a page to return to; the button in the view leads home
  // either way.
  const { go, canPop } = useNavigation()
  return <Page title={t('Sắp có', 'Coming soon')} back={canPop()}><ComingView onLeave={() => go('/')} /></Page>
}
