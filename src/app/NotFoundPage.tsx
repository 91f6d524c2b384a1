/*
 * Tells the user that a path leads nowhere, names the path, and offers a button to the home.
 * `PageView` shows it when no route matches.
 */
import { MdExploreOff } from 'react-icons/md'
import { EmptyStateView } from '../ui/controls/EmptyStateView.tsx'
import { Page } from '../ui/controls/Page.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { useText } from '../ui/strings.ts'

export function NotFoundPage({ location }: { location: string }) {
  const t = useText()
  const { go } = useNavigation()
  // Serves as the title of the page and of the empty state, so the two can't differ.
  const title = t('Không tìm thấy trang', 'Page not found')
  return (
    <Page title={title}>
      <EmptyStateView
        icon={<MdExploreOff />}
        title={title}
        subtitle={t(
          `Đường dẫn ${location} không tồn tại hoặc đã bị gỡ.`,
          `The path ${location} does not exist or was removed.`,
        )}
        actionLabel={t('Về trang chính', 'Go to home')}
        onAction={() => go('/')}
      />
    </Page>
  )
}
