import { useState } from 'react'
import { MdLockOutline, MdOutlineVisibility, MdOutlineVisibilityOff } from 'react-icons/md'
import { IconButton } from '../ui/controls/IconButton.tsx'
import { TextField, type TextFieldProps } from '../ui/controls/TextField.tsx'
import { useText } from '../ui/strings.ts'

/** A password, hidden until the eye is pressed. */
export function PasswordField({ label, ...field }: Omit<TextFieldProps, 'type' | 'icon' | 'trailing'>) {
  const t = useText()
  const [isHidden, setIsHidden] = useState(true)
  return (
    <TextField
      {...field}
      label={label ?? t('Mật khẩu', 'Password')}
      icon={<MdLockOutline />}
      type={isHidden ? 'password' : 'text'}
      trailing={
        <IconButton
          icon={isHidden ? <MdOutlineVisibilityOff /> : <MdOutlineVisibility />}
          label={isHidden ? t('Hiện mật khẩu', 'Show password') : t('Ẩn mật khẩu', 'Hide password')}
          onClick={() => setIsHidden(!isHidden)}
        />
      }
    />
  )
}
