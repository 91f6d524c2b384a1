import type { TextFieldProps } from '../../ui/controls/TextField.tsx'
import type { AppForm } from './appForm.ts'
import type { AppFormFields, AppFormState } from './appFormState.ts'

/** What each section of the form is given. */
export interface AppFormSection {
  form: AppForm
  state: AppFormState
  /** The value of a text field, how it changes, and what the last attempt to save found wrong with it. */
  field: (name: keyof AppFormFields) => Pick<TextFieldProps, 'value' | 'onChange' | 'error' | 'disabled'>
}
