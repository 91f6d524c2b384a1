import { memo } from 'react'
import { MdAndroid, MdChevronRight } from 'react-icons/md'
import judge from '../../assets/images/nguoi_phan_xu.webp'
import { Card } from '../controls/Card.tsx'
import { ListTile } from '../controls/ListTile.tsx'
import { SizedImage } from '../controls/SizedImage.tsx'

const Row = memo(({ index }: { index: number }) => (
  // The browser skips the rows that are off the screen.
  <div style={{ contentVisibility: 'auto', containIntrinsicHeight: 'auto 72px' }}>
    <ListTile
      // Each address is downloaded and shrunk on its own.
      icon={<SizedImage address={`${judge}?${index}`} size={48} fallback={<MdAndroid size={24} />} />}
      title={`App ${index + 1}`} subtitle="Tested six days in a row" trailing={<MdChevronRight />} onClick={() => undefined}
    />
  </div>
))

/** Long lists stay light with rows like these. */
export const LongListSection = () => (
  <Card flush>{Array.from({ length: 200 }, (_, index) => <Row key={index} index={index} />)}</Card>
)
