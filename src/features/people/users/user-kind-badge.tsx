import { USER_KIND_BADGES, type UserKind } from '@/common/people/person-kinds';
import { badgeVariants } from '@/common/ui/display/badge';

// Merged once: the users list draws dozens of them in a frame while it scrolls.
const LOOKS = new Map(
  Object.entries(USER_KIND_BADGES).map(([kind, { className }]) => [kind, badgeVariants({ className })]),
);

export const UserKindBadge = ({ kind }: { kind: UserKind }) => (
  <span className={LOOKS.get(kind)}>{USER_KIND_BADGES[kind].label}</span>
);
