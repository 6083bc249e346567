/** One entry in a list of the monitor. */
import type { ReactNode } from 'react';
import { timeOfDayInZone } from '@/common/days/clock-times';
import { ZoomableMemberAvatar } from '@/common/people/member-avatar';
import { type MonitorEntry, timeAgoText } from './monitor-entries';

interface AccessRowProps {
  entry: MonitorEntry;
  now: number;
  /** Under the enlarged photo. */
  caption: string | undefined;
  badge?: ReactNode;
  /** The second line. */
  children: ReactNode;
  /** Undefined for whoever has no record, or none that the user may open. */
  onOpen: (() => void) | undefined;
}

/**
 * The photo sits beside the button, not inside it, so that enlarging it does not open the record.
 * The tooltip has three forms: the invitation to open, the bare name of a user whose record may
 * not be opened, and the remark that a visitor has none.
 */
export function AccessRow({ entry, now, caption, badge, children, onOpen }: AccessRowProps) {
  // A null time shows as "--:--" with no age beside it. The test is for null and not for falsy, as
  // zero is a valid instant.
  const { userId, name, at } = entry;
  return (
    <li className="flex items-center gap-1 border-b border-line last:border-0">
      <ZoomableMemberAvatar foto={entry.profilePictureUrl} nombre={name} detalle={caption} className="size-8" />
      <button
        type="button"
        disabled={!onOpen}
        title={onOpen ? `Ver la ficha de ${name}` : userId ? name : `${name} — visitante, sin ficha de socio`}
        onClick={onOpen}
        className="grid h-11 min-w-0 flex-1 grid-cols-[minmax(0,1fr)_auto] content-center gap-x-3 rounded-control px-2 text-left -outline-offset-2 *:even:text-right enabled:hover:bg-hovered"
      >
        <span className="flex min-w-0 items-center gap-2 font-medium">
          <span className="truncate">{name}</span>
          {badge}
        </span>
        <span className="font-medium tabular-nums">{at === null ? '--:--' : timeOfDayInZone(at)}</span>
        <span className="flex gap-2 text-sm text-secondary">{children}</span>
        <span className="text-xs text-secondary">{timeAgoText(at, now)}</span>
      </button>
    </li>
  );
}
