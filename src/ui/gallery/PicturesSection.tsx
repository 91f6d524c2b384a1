/*
 * Shows avatars, icons, photos, supporter badges and a copyable value. The picture controls get
 * several kinds of address: bundled images, undefined, and paths named as missing, so they can be
 * compared side by side. A button opens PhotoViewer as a full-screen dialog, which keeps its own
 * rotation and gets the dialog's close function. Apart from that rotation nothing here has state,
 * so the badges and send buttons show fixed examples.
 */
import { useState } from 'react'
import { MdAndroid, MdKey } from 'react-icons/md'
import gem from '../../assets/images/gem.png'
import judge from '../../assets/images/nguoi_phan_xu.webp'
import { BugGlyph } from '../controls/BugGlyph.tsx'
import { Button } from '../controls/Button.tsx'
import { Card } from '../controls/Card.tsx'
import { CopyableValueRow } from '../controls/CopyableValueRow.tsx'
import { useDialogs } from '../controls/dialogs.tsx'
import { DonateCard } from '../controls/DonateCard.tsx'
import { DonorBadge, DonorPreviewChip } from '../controls/DonorBadge.tsx'
import { GemIcon } from '../controls/GemIcon.tsx'
import { NetworkPhoto } from '../controls/NetworkPhoto.tsx'
import { PhotoViewerControls } from '../controls/PhotoViewerControls.tsx'
import { ProductionCornerBadge } from '../controls/ProductionBadge.tsx'
import { Avatar, ProfileAvatar } from '../controls/ProfileAvatar.tsx'
import { SendIconButton } from '../controls/SendIconButton.tsx'
import { SizedImage } from '../controls/SizedImage.tsx'
import { ZoomablePhoto } from '../controls/ZoomablePhoto.tsx'
import { Group } from './Group.tsx'

/**
 * Shared by the profile avatar and the preview chip, so both draw the same person. The address is
 * left undefined on purpose of the example: the name is all they have to work with.
 */
const profile = { avatarUrl: undefined, displayName: 'linh' }

/**
 * The controls and the photo are siblings, joined by the turns state alone: a tap on rotate
 * changes the number here, and the photo is drawn again with it.
 */
function PhotoViewer({ onClose }: { onClose: () => void }) {
  // Counts rotations and wraps with % 4, so it stays between 0 and 3: after 3 comes (3 + 1) % 4 =
  // 0. It belongs to the viewer, so a newly mounted one starts at 0.
  const [turns, setTurns] = useState(0)
  return (
    <>
      <PhotoViewerControls onRotate={() => setTurns((turns + 1) % 4)} onClose={onClose} />
      <ZoomablePhoto turns={turns}><img src={judge} alt="Judge" width={600} /></ZoomablePhoto>
    </>
  )
}

export function PicturesSection() {
  const dialogs = useDialogs()
  // The viewer closes without a result, so the promise is dropped with void. The content is built
  // from the close function, the one way the viewer has to end its own dialog.
  const viewPhoto = () => void dialogs.open((close) => <PhotoViewer onClose={close} />, { fullScreen: true })
  return (
    <>
      <Group title="Avatars and icons" row>
        <ProfileAvatar profile={profile} radius={24} />
        <Avatar address={judge} name="Judge" radius={24} />
        <Avatar address="/missing.png" name="?" radius={18} />
        <ProductionCornerBadge live iconSize={48}><SizedImage address={judge} size={48} alt="App" /></ProductionCornerBadge>
        <ProductionCornerBadge live round iconSize={48}><Avatar address={gem} name="Gem" radius={24} /></ProductionCornerBadge>
        <SizedImage address={undefined} size={48} fallback={<MdAndroid size={24} />} />
        <GemIcon size={30} /><GemIcon size={30} faded /><BugGlyph size={24} />
      </Group>
      <Group title="Photos" row>
        <NetworkPhoto address={judge} width={110} height={150} />
        <NetworkPhoto address={judge} width={110} height={150} fit="contain" />
        <NetworkPhoto address="/api/missing.png" width={110} height={150} />
        <NetworkPhoto address="/api/missing.png" width={48} height={48} />
        <Button kind="tonal" onClick={viewPhoto}>View the photo</Button>
      </Group>
      <Group title="Supporters" row>
        <DonorBadge count={1500} mode="count" />
        <DonorPreviewChip profile={profile} count={0} mode="badge" />
        <div style={{ flex: '1 0 100%' }}><DonateCard isNew /></div>
      </Group>
      <Group title="Details">
        <Card>
          <CopyableValueRow icon={<MdKey />} label="Password" value="a-long-password-for-the-test-account-1234567890" copyLabel="Copy password" copiedMessage="Password copied" />
        </Card>
        <span><SendIconButton label="Send" onSend={() => undefined} /><SendIconButton label="Send" /><SendIconButton label="Send" busy /></span>
      </Group>
    </>
  )
}
