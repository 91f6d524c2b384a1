/*
 * Shows a row of tiles that open the community's website, Facebook group and chat groups outside
 * the app. All of them go through `open`, which reports a failure in a toast. The Facebook tile
 * has a second role: while there is a post the member hasn't seen, it carries a badge and leads to
 * that post instead of the group.
 */
import { useAtomValue } from 'jotai'
import { useScope } from '../../backend/scope.ts'
import { openExternalLink } from '../../platform/device.ts'
import { IconButton } from '../../ui/controls/IconButton.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { useText } from '../../ui/strings.ts'
import { chatGroups, facebookGroup, websiteUrl } from './communityLinks.ts'
import { markCommunityPostSeen, newCommunityPostProvider } from './communityPost.ts'
import styles from './profile.module.css'

export function CommunityLinksRow() {
  const t = useText()
  const scope = useScope()
  const { showToast } = useToast()
  const newPost = useAtomValue(newCommunityPostProvider)

  // Returns whether the link opened, which `openFacebook` needs to know before it marks a post.
  async function open(address: string): Promise<boolean> {
    const isOpen = await openExternalLink(address)
    if (!isOpen) showToast(t('Không mở được link', 'Could not open the link'), { error: true })
    return isOpen
  }
  // The post counts as seen only once it has opened; after a failure the badge stays and the next
  // tap tries again.
  async function openFacebook() {
    if (!newPost) await open(facebookGroup.address)
    else if (await open(newPost.url)) markCommunityPostSeen(scope, newPost)
  }

  return (
    <div className={styles.links}>
      <CommunityLinkTile emoji="🌐" label={t('Trang web', 'Website')} onClick={() => void open(websiteUrl)} />
      <CommunityLinkTile
        logo={facebookGroup.logo} isNew={newPost !== undefined} onClick={() => void openFacebook()}
        label={newPost ? t('Bài viết mới trên Facebook', 'New post on Facebook') : t(facebookGroup.vi, facebookGroup.en)}
      />
      {Object.values(chatGroups).map(({ logo, vi, en, address }) => (
        <CommunityLinkTile key={en} logo={logo} label={t(vi, en)} onClick={() => void open(address)} />
      ))}
    </div>
  )
}

interface CommunityLinkTileProps {
  logo?: string
  /** In place of a logo. */
  emoji?: string
  label: string
  isNew?: boolean
  onClick: () => void
}

/**
 * The image has an empty `alt` because the label already names the tile.
 */
const CommunityLinkTile = ({ logo, emoji, label, isNew = false, onClick }: CommunityLinkTileProps) => (
  <IconButton
    label={label} badge={isNew && '1'} onClick={onClick}
    icon={logo === undefined ? <span className={styles.emoji}>{emoji}</span> : <img src={logo} alt="" width={32} height={32} />}
  />
)
