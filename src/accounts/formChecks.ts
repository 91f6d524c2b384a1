/*
 * Checks form input before it is sent, without any request.
 */
import type { Translate } from '../ui/strings.ts'

/** Each gives the message to show under the field, or none for a valid input. */
export function validateEmail(t: Translate, text: string): string | undefined {
  const email = text.trim()
  if (email === '') return t('Nhập email', 'Enter your email')
  return /^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(email) ? undefined : t('Email không hợp lệ', 'Invalid email')
}

export function validatePassword(t: Translate, password: string): string | undefined {
  if (password === '') return t('Nhập mật khẩu', 'Enter your password')
  // Spaces count, as nothing is trimmed: five characters fail, six pass.
  return password.length < 6 ? t('Mật khẩu ít nhất 6 ký tự', 'Password must be at least 6 characters') : undefined
}

export const validateDisplayName = (t: Translate, name: string): string | undefined =>
  name.trim().length < 2 ? t('Tên hiển thị ít nhất 2 ký tự', 'Display name must be at least 2 characters') : undefined

export const validatePasswordMatch = (t: Translate, again: string, password: string): string | undefined =>
  again === password ? undefined : t('Mật khẩu không khớp', 'Passwords do not match')
