/*
 * Lists console pages as tiles, each with a badge and a text for its waiting count, and opens the
 * page on a tap.
 */
import { MdChevronRight } from 'react-icons/md'
import { useScope } from '../backend/scope.ts'
import { Badge } from '../ui/controls/Badge.tsx'
import { ListTile } from '../ui/controls/ListTile.tsx'
import { useNavigation } from '../ui/navigation.ts'
import { RowsCard } from './adminParts.tsx'
import { type AdminTool, useToolCounts } from './adminTools.ts'

/** Leads to the console's pages and says how much waits there. */
export const AdminToolsCard = ({ tools }: { tools: readonly AdminTool[] }) => (
  <RowsCard rows={tools} keyOf={({ path }) => path}>{(tool) => <AdminToolTile tool={tool} />}</RowsCard>
)

function AdminToolTile({ tool: { icon: Icon, title, subtitle, path, countOf, countLabel, onReturn } }: { tool: AdminTool }) {
  const scope = useScope()
  const { push } = useNavigation()
  const counts = useToolCounts()
  const count = countOf?.(counts) ?? 0
  // With a count of 3 both parts appear, joined by a dot; at 0 the first part is false and the
  // filter drops it, as it drops a missing subtitle.
  const lines = [count > 0 && countLabel && `${count} ${countLabel(counts)}`, subtitle].filter((line) => typeof line === 'string')
  const open = async () => {
    // onReturn must wait for push to resolve, as it acts on the scope after the visit.
    await push(path)
    onReturn?.(scope)
  }
  return (
    <ListTile
      icon={<Badge value={count > 0 && count}><Icon /></Badge>} title={title}
      subtitle={lines.length > 0 ? lines.join(' · ') : undefined} trailing={<MdChevronRight />} onClick={() => void open()}
    />
  )
}
