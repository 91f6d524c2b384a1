/** Starts an animation that may be cancelled on its way: that is no failure. */
export function animate(
  element: Element, keyframes: Keyframe[] | PropertyIndexedKeyframes, options: KeyframeAnimationOptions,
): Animation {
  const animation = element.animate(keyframes, options)
  animation.finished.catch(() => undefined)
  return animation
}
