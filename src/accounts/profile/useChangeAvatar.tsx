/*
 * Provides the handler behind the profile picture: it opens a sheet, waits for the choice and then
 * uploads a new picture or removes the present one. Choosing and picking happen before
 * `runProfileBusyAction` starts, so the screen isn't busy while the member makes up his mind. Both
 * changes end by refreshing `userProfileProvider`, which is how the screen learns of the new
 * state.
 */
import { MdDeleteOutline, MdOutlinePhotoCamera, MdOutlinePhotoLibrary } from 'react-icons/md'
import { useScope } from '../../backend/scope.ts'
import { type UserProfile, userProfileProvider } from '../../backend/userProfile.ts'
import { DialogBody } from '../../ui/controls/DialogBody.tsx'
import { useDialogs } from '../../ui/controls/dialogs.tsx'
import { ListTile } from '../../ui/controls/ListTile.tsx'
import { useToast } from '../../ui/controls/toast.ts'
import { useText } from '../../ui/strings.ts'
import { usePickPictures } from '../../ui/usePickPictures.ts'
import { removeAvatar, uploadAvatar } from './avatar.ts'

type ProfileAvatarAction = 'gallery' | 'camera' | 'remove'
type RunAction = (action: () => Promise<unknown>) => Promise<unknown>

/** Lets the member choose or remove the picture; only what talks to the backend runs as the screen's action. */
export function useChangeAvatar(runProfileBusyAction: RunAction): (profile: UserProfile) => Promise<void> {
  const t = useText()
  const scope = useScope()
  const dialogs = useDialogs()
  const { showToast } = useToast()
  const pickPictures = usePickPictures()

  async function pickAndUploadAvatar(source: 'gallery' | 'camera') {
    // Only the first picture is used. An empty result means that there is nothing to upload, and
    // the profile stays as it is.
    const [picture] = await pickPictures({ source })
    if (!picture) return
    await runProfileBusyAction(async () => {
      // The order matters: refreshing before the upload has finished would fetch the old picture
      // again. If either step throws, the success message is skipped and the error goes to
      // `runProfileBusyAction`.
      await uploadAvatar(picture)
      await scope.refresh(userProfileProvider)
      showToast(t('Đã cập nhật ảnh đại diện', 'Profile photo updated'))
    })
  }

  return async function changeAvatarFromProfile(profile) {
    // `close` doubles as the sheet's `onChoose`, so a tap both closes the sheet and resolves this
    // promise with the chosen action. The entry for removing is offered only when the profile has
    // a picture.
    const action = await dialogs.openSheet<ProfileAvatarAction>((close) =>
      <AvatarActionSheet hasPhoto={Boolean(profile.avatarUrl)} onChoose={close} />)
    // The sheet was closed without a choice.
    if (action === undefined) return
    // After this line only the removal is left; gallery and camera share one path and differ just
    // in the source they pass on.
    if (action !== 'remove') return pickAndUploadAvatar(action)
    await runProfileBusyAction(async () => {
      await removeAvatar()
      await scope.refresh(userProfileProvider)
    })
  }
}

interface AvatarActionSheetProps {
  hasPhoto: boolean
  onChoose: (action: ProfileAvatarAction) => void
}

function AvatarActionSheet({ hasPhoto, onChoose }: AvatarActionSheetProps) {
  const t = useText()
  return (
    <DialogBody flush>
      <ListTile
        icon={<MdOutlinePhotoLibrary />} title={t('Chọn từ thư viện', 'Choose from gallery')}
        onClick={() => onChoose('gallery')}
      />
      <ListTile icon={<MdOutlinePhotoCamera />} title={t('Chụp ảnh', 'Take a photo')} onClick={() => onChoose('camera')} />
      {hasPhoto && (
        <ListTile
          icon={<MdDeleteOutline />} title={t('Gỡ ảnh đại diện', 'Remove profile photo')}
          onClick={() => onChoose('remove')}
        />
      )}
    </DialogBody>
  )
}
