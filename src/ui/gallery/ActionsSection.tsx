/*
 * Lays out the controls one presses, along with chips, badges, glyph texts and progress displays,
 * in titled groups, so that their variants and states can be seen next to each other. Nothing here
 * loads data or leads anywhere: the labels and figures are fixed samples. The one thing that
 * reacts is the row of filter chips, whose choice is kept in local state.
 */
import {
  MdAdd, MdDelete, MdDownload, MdFavorite, MdFiberManualRecord, MdInfoOutline, MdSearch, MdShare, MdStar, MdVerified, MdWarning,
} from 'react-icons/md'
import { useState } from 'react'
import { Badge } from '../controls/Badge.tsx'
import { Button } from '../controls/Button.tsx'
import { Chip, InfoChip } from '../controls/Chip.tsx'
import { DotsButton } from '../controls/DotsButton.tsx'
import { Fab } from '../controls/Fab.tsx'
import { GemGlyphText, GoldGlyphText } from '../controls/GlyphText.tsx'
import { IconButton } from '../controls/IconButton.tsx'
import { LinearProgress, ProgressRing } from '../controls/Progress.tsx'
import { Group } from './Group.tsx'

export function ActionsSection() {
  // Has to start as one of the values in the chip row, or no chip would be selected at first.
  // Pressing 'waiting' stores that value, and the next rendering marks this chip and unmarks
  // 'new'. The values also serve as React keys, so they must differ from each other.
  const [filter, setFilter] = useState('new')
  return (
    <>
      <Group title="Buttons">
        <Button icon={<MdDownload />}>Install and open</Button>
        <Button kind="tonal" icon={<MdSearch />} wide>Find apps to test</Button>
        <Button kind="outlined">Write to the developer</Button>
        <Button busy>Send report</Button>
        <Button disabled>Send report</Button>
      </Group>
      <Group title="Side by side" row>
        <Button wide={false}>Save</Button>
        <Button kind="tonal">Later</Button>
        <Button kind="text">Cancel</Button>
        <Button wide={false} danger icon={<MdDelete />}>Delete</Button>
        <Button kind="text" danger>Leave</Button>
      </Group>
      <Group title="Icon buttons" row>
        <IconButton icon={<MdShare />} label="Share" />
        <IconButton icon={<MdFavorite />} label="Favourite" selected />
        <IconButton icon={<MdStar />} label="Reviews" badge={4} />
        <IconButton icon={<MdAdd />} label="Add" kind="tonal" />
        <IconButton icon={<MdAdd />} label="Add" kind="filled" />
        <IconButton icon={<MdShare />} label="Sending" busy />
        <IconButton icon={<MdShare />} label="Share" disabled />
        <DotsButton label="Showing: all"><MdFiberManualRecord /><MdFiberManualRecord /></DotsButton>
      </Group>
      <Group title="Chips" row>
        {['new', 'waiting', 'done'].map((value) => (
          <Chip key={value} label={value} selected={filter === value} onClick={() => setFilter(value)} />
        ))}
        <Chip label="Sort" icon={<MdStar />} onClick={() => undefined} />
      </Group>
      <Group title="Notes" row>
        <InfoChip icon={<MdInfoOutline />} label="12 testers" />
        <InfoChip icon={<MdVerified />} label="Live" success />
        <InfoChip icon={<MdWarning />} label="Missing" danger />
        <InfoChip icon={<MdStar />} label="+20 points" accent onClick={() => undefined} />
        <Badge value={7} /><Badge value={120} /><Badge value />
      </Group>
      <Group title="Currencies in texts">
        <GemGlyphText text={'Costs 1 \uE000 · you have 3 \uE000 now.'} className="body-large" />
        <GoldGlyphText text={'The group pays 2 \uE001 to win back a member.'} />
      </Group>
      <Group title="Progress" row>
        <ProgressRing /><ProgressRing value={0.6} /><ProgressRing size={20} stroke={2} />
        <Fab icon={<MdAdd />} label="Add an app" extended onClick={() => undefined} />
        <LinearProgress label="Tests" value={0.6} />
        <LinearProgress label="Loading" />
      </Group>
    </>
  )
}
