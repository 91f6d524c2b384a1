/*
 * Shows a stepped number, a text prompt and a set of lists that switch side by side. The amount
 * feeds both the number field and the progress bar. The list index is the single source for the
 * second group: the buttons set it, the title switcher reads it directly, and an effect passes it
 * to the pager, whose position drives the stack of cards.
 */
import { useEffect, useState } from 'react'
import { Button } from '../controls/Button.tsx'
import { Card } from '../controls/Card.tsx'
import { CountTab } from '../controls/CountTab.tsx'
import { CrossFadeStackSwitcher } from '../controls/CrossFadeStackSwitcher.tsx'
import { useDialogs } from '../controls/dialogs.tsx'
import { ListTile } from '../controls/ListTile.tsx'
import { PagedSliverStack } from '../controls/PagedSliverStack.tsx'
import { showTextPromptDialog } from '../controls/Prompts.tsx'
import { createSectionPager } from '../controls/sectionPager.ts'
import { SegmentedButtons } from '../controls/SegmentedButtons.tsx'
import { SteppedNumberField } from '../controls/SteppedNumberField.tsx'
import { TitleWithSubtitle } from '../controls/TitleWithSubtitle.tsx'
import { AnimatedProgressBar } from '../effects/AnimatedProgressBar.tsx'
import { Group } from './Group.tsx'

/**
 * A position in this array is the value of a button, the index of a title and the number of a
 * card, so all of them follow its order. The cards differ in height: 3 + 4 * page gives 3, 7 and
 * 11 rows.
 */
const lists = ['Normal', 'Bonus', 'Favorites']

export function PagesSection() {
  const dialogs = useDialogs()
  const [list, setList] = useState(0)
  // Moves in steps of 5 between 0 and 100; the bar takes a fraction, so 5 becomes 0.05.
  const [amount, setAmount] = useState(5)
  // The initialiser function runs on the first render only, so one pager lives as long as the
  // section. Creating it in the render body would give the stack a new position each time.
  const [pager] = useState(() => createSectionPager(0, lists.length - 1))
  // Runs after the first render too, with index 0, and then whenever another list is chosen.
  useEffect(() => pager.slideTo(list), [pager, list])
  return (
    <>
      <Group title="Numbers and prompts">
        <Card>
          <SteppedNumberField label="Testers" help="How many may join" value={amount} minimum={0} maximum={100} step={5} editable onChange={setAmount} />
        </Card>
        <AnimatedProgressBar label="Points" value={amount / 100} />
        <Button kind="tonal" onClick={() => void showTextPromptDialog(dialogs, { title: 'Đánh dấu đã xử lý', hint: 'Lời nhắn', confirmLabel: 'Xong', maxLength: 500, maxLines: 4 })}>
          Ask for a text
        </Button>
      </Group>
      <Group title="Side by side, in one scrolling list">
        <SegmentedButtons label="List" value={list} onChange={setList} options={lists.map((label, value) => ({ value, label }))} />
        <CrossFadeStackSwitcher index={list} pages={lists.map((name) => <TitleWithSubtitle key={name} title={name} subtitle={`The ${name.toLowerCase()} list`} />)} />
        <span><CountTab label="Open" count={3} selected /> <CountTab label="Done" count={12} /></span>
        <PagedSliverStack position={pager.position}>
          {lists.map((name, page) => (
            <Card key={name} flush>
              {Array.from({ length: 3 + 4 * page }, (_, row) => <ListTile key={row} title={`${name} ${row + 1}`} />)}
            </Card>
          ))}
        </PagedSliverStack>
      </Group>
    </>
  )
}
