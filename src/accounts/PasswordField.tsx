/*
 * Wraps TextField with a fixed lock icon and password type, which callers cannot override; the
 * label falls back to a translated default.
 */
import { MdLockOutline } from 'react-icons/md'
import { TextField, type TextFieldProps } from '../ui/controls/TextField.tsx'
import { useText } from '../ui/strings.ts'

export function PasswordField({ label, ...field }: Omit<TextFieldProps, 'type' | 'icon'>) {
  const t = useText()
  return <TextField {...field} label={label ?? t('Mật khẩu', 'Password')} icon={<MdLockOutline />} type="password" />
}
