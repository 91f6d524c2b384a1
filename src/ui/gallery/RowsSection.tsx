/*
 * Shows cards and list rows, with attention to controls nested inside something that can be tapped
 * itself. Those outer and inner controls each raise a toast with a different word, so the toast
 * tells which handler ran. Other rows get handlers that do nothing and show just their looks. The
 * one piece of state belongs to the Sounds switch.
 */
import { useState } from 'react'
import { MdChevronRight, MdDarkMode, MdLogout, MdMoreVert, MdNotificationsNone, MdSchedule } from 'react-icons/md'
import { Button } from '../controls/Button.tsx'
import { Card } from '../controls/Card.tsx'
import { InfoChip } from '../controls/Chip.tsx'
import { Divider } from '../controls/Divider.tsx'
import { IconButton } from '../controls/IconButton.tsx'
import { ListTile } from '../controls/ListTile.tsx'
import { SwitchTile } from '../controls/Switch.tsx'
import { useToast } from '../controls/toast.ts'
import { Group } from './Group.tsx'

export function RowsSection() {
  // Drives the Sounds row, which flips when tapped. The Vibration row has a fixed false and is
  // disabled, so the two show a live switch next to one that cannot be changed.
  const [sounds, setSounds] = useState(true)
  // A tap on "Keep installed" should give "Kept" and not "Opened" as well, and a tap on the More
  // button "More" and not "Row". Keep these words distinct, or a tap that reaches the outer
  // handler too would go unnoticed.
  const { showToast } = useToast()
  return (
    <>
      <Group title="Cards">
        <Card>
          <p className="title-medium">Sunrise Alarm</p>
          <p className="muted">Nine of twelve testers have kept it for six days.</p>
        </Card>
        <Card onClick={() => showToast('Opened')}>
          <p className="title-medium">A card that opens</p>
          <p className="muted">The whole card reacts, and its own button does what it says.</p>
          <Button kind="text" onClick={() => showToast('Kept')}>Keep installed</Button>
        </Card>
      </Group>
      <Group title="Rows">
        <Card flush>
          <ListTile icon={<MdNotificationsNone />} title="Notifications" trailing={<MdChevronRight />} onClick={() => undefined} />
          <Divider inset={56} />
          <ListTile
            icon={<MdSchedule />} title="Reminder with a rather long title that needs a second line"
            subtitle="Every day at 20:00" trailing="20:00" onClick={() => undefined}
          />
          <Divider inset={56} />
          <SwitchTile icon={<MdDarkMode />} title="Sounds" subtitle="When a reward arrives" checked={sounds} onChange={setSounds} />
          <Divider inset={56} />
          <SwitchTile icon={<MdDarkMode />} title="Vibration" checked={false} disabled onChange={() => undefined} />
          <Divider inset={56} />
          <ListTile icon={<MdLogout />} title="Sign out" danger onClick={() => undefined} />
        </Card>
        <Card flush>
          <ListTile title="No icon, two controls" subtitle="Ready" onClick={() => showToast('Row')} trailing={(
            <>
              <InfoChip label="New" accent />
              <IconButton icon={<MdMoreVert />} label="More" onClick={() => showToast('More')} />
            </>
          )} />
        </Card>
      </Group>
    </>
  )
}
