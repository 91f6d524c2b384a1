/*
 * Shows text fields and choice controls in their various states. The live controls are controlled:
 * each gets its value from a useState here and hands changes back to the matching setter, so
 * typing or choosing is visible at once. The samples with fixed values get a handler that does
 * nothing and keep what they show. Nothing is validated, stored or sent.
 */
import { useState } from 'react'
import { MdMailOutline } from 'react-icons/md'
import { Checkbox } from '../controls/Checkbox.tsx'
import { RadioList } from '../controls/RadioList.tsx'
import { SearchField } from '../controls/SearchField.tsx'
import { SegmentedButtons } from '../controls/SegmentedButtons.tsx'
import { SelectField } from '../controls/SelectField.tsx'
import { Slider } from '../controls/Slider.tsx'
import { Stars } from '../controls/Stars.tsx'
import { TextField } from '../controls/TextField.tsx'
import { Group } from './Group.tsx'

export function InputSection() {
  const [mail, setMail] = useState('')
  // The error text is passed without a condition, so it stays in place whatever is typed, even a
  // password that is long enough.
  const [password, setPassword] = useState('secret')
  // Starts filled, so the multiline field shows text against its limit of 500 from the beginning.
  const [note, setNote] = useState('The list jumps when I pull it down.')
  const [search, setSearch] = useState('alarm')
  const [agreed, setAgreed] = useState(true)
  // Has to equal the value of one of the options, not its label: "system" selects System. The same
  // goes for the reason below.
  const [theme, setTheme] = useState('system')
  const [reason, setReason] = useState('crash')
  const [volume, setVolume] = useState(40)
  // Shared by three rows of stars: one that can be changed, one disabled and one without a
  // handler. Choosing 2 in the first moves all three to 2.
  const [stars, setStars] = useState(4)
  // Starts undefined to show the field before a choice is made. The type argument is needed, since
  // without it the state's type would be undefined alone and setCity could not take a string.
  const [city, setCity] = useState<string>()
  return (
    <>
      <Group title="Text">
        <SearchField hint="Search apps" value={search} onChange={setSearch} />
        <TextField label="Email" icon={<MdMailOutline />} type="email" hint="you@example.com" value={mail} onChange={setMail} />
        <TextField label="Password" type="password" value={password} onChange={setPassword} error="At least eight characters." />
        <TextField label="What happened?" multiline maxLength={500} value={note} onChange={setNote} helper="Only the developer reads it." />
        <TextField hint="Write a message" value="" onChange={() => undefined} />
        <TextField label="Package name" disabled value="com.example.alarm" onChange={() => undefined} />
      </Group>
      <Group title="Choices">
        <SelectField
          label="City" value={city} onChange={setCity}
          options={[{ value: 'hue', label: 'Huế' }, { value: 'hanoi', label: 'Hà Nội' }, { value: 'saigon', label: 'Sài Gòn' }]}
        />
        <SegmentedButtons
          label="Theme" value={theme} onChange={setTheme}
          options={[{ value: 'system', label: 'System' }, { value: 'light', label: 'Light' }, { value: 'dark', label: 'Dark' }]}
        />
        <Checkbox label="I keep the app installed for 14 days" checked={agreed} onChange={setAgreed} />
        <Checkbox label="Not yet available" checked={false} disabled onChange={() => undefined} />
        <RadioList
          label="Reason" value={reason} onChange={setReason}
          options={[{ value: 'crash', label: 'It crashes' }, { value: 'slow', label: 'It is slow', subtitle: 'Longer than three seconds' }]}
        />
        <Slider label="Volume" value={volume} onChange={setVolume} />
        <Stars value={stars} onChange={setStars} />
        <Stars value={stars} onChange={setStars} disabled />
        <Stars value={stars} />
      </Group>
    </>
  )
}
