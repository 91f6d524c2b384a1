import { useState } from 'react'

type Checks<Fields> = { [Name in keyof Fields]?: (value: Fields[Name], fields: Fields) => string | undefined }

/** What a member fills in. Errors show from the first try to send on, and follow what is typed. */
export function useForm<Fields extends object>(initial: Fields, checks: Checks<Fields>) {
  const [values, setValues] = useState(initial)
  const [wasTried, setWasTried] = useState(false)
  const change = (changed: Partial<Fields> | ((old: Fields) => Partial<Fields>)) =>
    setValues((old) => ({ ...old, ...(typeof changed === 'function' ? changed(old) : changed) }))
  const errorOf = (name: keyof Fields) => checks[name]?.(values[name], values)
  return {
    values,
    /** Fills in fields, as for a copy of something that exists. */
    change,
    field: <Name extends keyof Fields>(name: Name) => ({
      value: values[name],
      onChange: (value: Fields[Name]) => setValues((old) => ({ ...old, [name]: value })),
      error: wasTried ? errorOf(name) : undefined,
    }),
    /** Shows what is wrong; true when nothing is. */
    check(): boolean {
      setWasTried(true)
      return (Object.keys(values) as (keyof Fields)[]).every((name) => errorOf(name) === undefined)
    },
  }
}
