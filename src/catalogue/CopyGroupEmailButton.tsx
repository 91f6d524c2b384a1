/*
 * A text button that copies the community group's email address, taken from the configuration, and
 * passes along the words that confirm the copy in the user's language.
 */
import { MdContentCopy } from 'react-icons/md'
import { communityGroupEmail } from '../backend/config.ts'
import { Button } from '../ui/controls/Button.tsx'
import { useCopyText } from '../ui/controls/useCopyText.ts'
import { useText } from '../ui/strings.ts'

export function CopyGroupEmailButton() {
  const t = useText()
  const copyText = useCopyText()
  return (
    <Button
      kind="text" icon={<MdContentCopy />}
      onClick={() => copyText(communityGroupEmail, t('Đã chép email group', 'Copied group email'))}
    >
      {t('Chép email group', 'Copy group email')}
    </Button>
  )
}
