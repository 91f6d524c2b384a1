import { useState } from 'react'

type Values = Record<string, string>
type Checks<Fields extends Values> = { [Name in keyof Fields]?: (value: string, fields: Fields) => string | undefined }

/** The texts of a small form. Errors show from the first try to send on, and follow what is typed. */
export function useForm<Fields extends Values>(initial: Fields, checks: Checks<Fields>) {
  const [values, setValues] = useState(initial)
  const [wasTried, setWasTried] = useState(false)
  const change = (changed: Partial<Fields>) => setValues((old) => ({ ...old, ...changed }))
  const errorOf = (name: keyof Fields) => checks[name]?.(values[name] ?? '', values)
  return {
    values,
    /** Fills in fields, as for a copy of something that exists. */
    change,
    field: (name: keyof Fields) => ({
      value: values[name] ?? '',
      onChange: (value: string) => change({ [name]: value } as Partial<Fields>),
      error: wasTried ? errorOf(name) : undefined,
    }),
    /** Shows what is wrong; true when nothing is. */
    check(): boolean {
      setWasTried(true)
      return Object.keys(initial).every((name) => errorOf(name) === undefined)
    },
  }
}
