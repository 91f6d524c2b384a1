import type { Scope } from '../backend/scope.ts'
import type { Dialogs } from '../ui/controls/dialogs.tsx'
import { parseGroupOverview } from './group.ts'
import { showGroupRulesDialog } from './GroupRulesDialog.tsx'
import { myGroupStatusProvider } from './groupSources.ts'

/** Before the server has told its numbers, the usual ones stand in. */
export const showRulesFromTab = (scope: Scope, dialogs: Dialogs): Promise<void> =>
  showGroupRulesDialog(dialogs, scope.peek(myGroupStatusProvider) ?? parseGroupOverview({}))
