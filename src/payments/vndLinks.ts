import { type PagePath, pathTo } from '../core/paths.ts'

/** Where the owner deposits. A mission that has just been created is still to be shown afterwards. */
export const escrowRoute = (id: string, { justCreated = false } = {}): PagePath =>
  pathTo('/missions/:id/escrow', { id }, justCreated ? { new: '1' } : undefined)

/** A message to the administrator that begins with this text. */
export const vndBugReportLink = (text: string): PagePath => pathTo('/bug-report', {}, { from: 'vnd', text })
