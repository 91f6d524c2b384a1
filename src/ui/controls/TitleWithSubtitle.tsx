import type { ReactNode } from 'react'

/** Opens a section of a list. */
export const TitleWithSubtitle = ({ title, subtitle }: { title: ReactNode; subtitle: ReactNode }) => (
  <div>
    <h2 className="title-medium">{title}</h2>
    <p className="body-medium muted">{subtitle}</p>
  </div>
)
