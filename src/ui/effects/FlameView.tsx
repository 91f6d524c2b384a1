import { useState } from 'react'
import { MdLocalFireDepartment } from 'react-icons/md'
import { loadOnce, ShaderView } from './ShaderView.tsx'
import styles from './ShaderViews.module.css'

const loadFlame = loadOnce(async () => ({ source: (await import('../../assets/shaders/flame.frag?raw')).default }))

/** The time starts over before it gets too large for the shader's precision. */
const longestTime = 600

/** A burning flame; a higher level burns brighter and taller. */
export function FlameView({ width, height, level }: { width: number; height: number; level: number }) {
  // flames side by side burn out of step
  const [phase] = useState(() => Math.random() * 27)
  return (
    <span className={styles.flame} style={{ width, height }}>
      <ShaderView
        name="flame" load={loadFlame} className={styles.canvas}
        uniforms={seconds => ({ time: [seconds === 0 ? 0 : phase + (seconds % longestTime)], level: [level] })}
        fallback={<MdLocalFireDepartment size={0.75 * height} color="#F57C00" />}
      />
    </span>
  )
}
