/*
 * Renders many decorated controls on one page. The names array is mapped to list rows, and a row's
 * position sets its rank, its bar count and its donor count. GlowPhaseScope and ChipFlipScope wrap
 * the whole list, so all rows sit under one instance of each. The section holds no state, and its
 * toggle gets a handler that does nothing, so isOn stays true.
 */
import { MdLocalFireDepartment } from 'react-icons/md'
import { Card } from '../controls/Card.tsx'
import { DonateCard } from '../controls/DonateCard.tsx'
import { DonorBadge } from '../controls/DonorBadge.tsx'
import { ListTile } from '../controls/ListTile.tsx'
import { Avatar } from '../controls/ProfileAvatar.tsx'
import { AnimatedProgressBar } from '../effects/AnimatedProgressBar.tsx'
import { FlameView } from '../effects/FlameView.tsx'
import { GlowingNameText } from '../effects/GlowingNameText.tsx'
import { GlowPhaseScope } from '../effects/GlowPhaseScope.tsx'
import { GoldBarCountBadge } from '../effects/GoldBarCountBadge.tsx'
import { ChipFlipScope } from '../effects/IceCreamChipIcon.tsx'
import { PulsingFade } from '../effects/LoopingAnimation.tsx'
import { ReviewFirstToggle } from '../effects/ReviewFirstToggle.tsx'

/**
 * The order matters, because a name's index drives its figures: index 0 gives rank 1, bar count 1
 * and donor count 120, index 9 gives rank 10, bar count 1 + 9 % 3 = 1 and donor count 1200. Names
 * are the React keys too, so a duplicate would clash.
 */
const names = [
  'Nguyễn Trần Hoàng Khánh Phương Uyên', 'Trần Thị Bích', 'Lê Hoàng', 'Phạm Minh Châu', 'Linh', 'Đặng Quốc Dũng', 'Võ Thu Hà', 'Khoa', 'Mai', 'Bùi Tấn Phát',
]

/** A ranking at its busiest: as many decorations as one screen ever shows. */
export const CrowdSection = () => (
  <>
    <DonateCard isNew />
    <AnimatedProgressBar label="Reports" value={0.6} />
    <GlowPhaseScope>
      <ChipFlipScope>
        <Card flush>
          {names.map((name, index) => (
            <ListTile
              key={name} icon={<Avatar address={undefined} name={name} radius={18} />}
              title={<GlowingNameText name={name} rank={index + 1} />}
              subtitle={<GoldBarCountBadge count={1 + (index % 3)} />}
              trailing={<DonorBadge count={120 * (index + 1)} mode="count" />}
            />
          ))}
        </Card>
      </ChipFlipScope>
    </GlowPhaseScope>
    <span style={{ display: 'flex', alignItems: 'center', gap: 16 }}>
      <FlameView width={28} height={34} level={1} />
      <ReviewFirstToggle isOn onToggle={() => undefined} />
      <PulsingFade><MdLocalFireDepartment size={24} /></PulsingFade>
    </span>
  </>
)
