/*
 * Shows what a screen displays when loading failed, when there is nothing to list and while it
 * waits. The states are fixed: errors are created in place and the skeleton never gives way to
 * content.
 */
import { MdInbox } from 'react-icons/md'
import { NetworkError } from '../../core/backendErrors.ts'
import { Card } from '../controls/Card.tsx'
import { EmptyStateView } from '../controls/EmptyStateView.tsx'
import { ErrorRetryPanel } from '../controls/ErrorRetryPanel.tsx'
import { SkeletonList } from '../controls/Skeleton.tsx'
import { Group } from './Group.tsx'

/**
 * Shared by both retry buttons and the empty state's action, so pressing them changes nothing.
 */
const nothing = () => undefined

export const StatusSection = () => (
  <>
    <Group title="Failed">
      <Card><ErrorRetryPanel error={new NetworkError()} onRetry={nothing} /></Card>
      <Card><ErrorRetryPanel error={new Error('unknown')} inline onRetry={nothing} /></Card>
    </Group>
    <Group title="Empty">
      <Card>
        <EmptyStateView
          icon={<MdInbox />} title="No reports yet" subtitle="Test an app to write the first one."
          actionLabel="Find an app" onAction={nothing}
        />
      </Card>
    </Group>
    <Group title="Loading"><SkeletonList count={3} header padding={0} /></Group>
  </>
)
