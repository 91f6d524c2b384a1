import { createElement, type ReactElement } from 'react'
import type { IconBaseProps } from 'react-icons'

/** What a build makes of each icon of `react-icons`: the same picture in a fraction of the steps. */
export const icon = (
  { size = '1em', title, color, style, ...attributes }: IconBaseProps, ...shapes: readonly ReactElement[]
): ReactElement => createElement(
  'svg',
  { fill: 'currentColor', viewBox: '0 0 24 24', width: size, height: size, ...attributes, style: color === undefined ? style : { color, ...style } },
  title !== undefined && createElement('title', null, title),
  ...shapes,
)
