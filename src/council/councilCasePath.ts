/**
 * Encodes the id, so that a slash in it cannot split the path.
 */
export const councilCasePath = (caseId: string): string => `/council/${encodeURIComponent(caseId)}`
