/** The branch's lockers as numbered doors in the colours of their states. */
import { CircleAlert, Clock, Hourglass, Lock, LockOpen, type LucideIcon, Wrench } from 'lucide-react';
import { memo, useDeferredValue, useMemo } from 'react';
import type { Read } from '@/common/async/read';
import { ROUTES } from '@/common/routing/routes';
import { mergeClassNames } from '@/common/ui/class-names';
import { PageLink } from '@/common/ui/controls/page-link';
import type { StatusTone } from '@/common/ui/display/status';
import { DataView } from '@/common/ui/feedback/data-view';
import { EmptyStateCard } from '@/common/ui/feedback/empty-state-card';
import { Skeleton } from '@/common/ui/feedback/skeleton';
import { type DisplayedLocker, filterLockers, type LockerDisplayStatus, type LockerFilter } from './locker-display';

/**
 * Draws lockers as a grid of buttons, with the look of each state taken from one table that the
 * legend and the detail dialog use as well. The list is filtered and sorted first, then drawn in
 * two steps, so that a large branch shows its first doors early. Pressing a door hands its locker
 * to onChoose and keeps no selection here. The doors are memoized, which pays off only while the
 * caller passes the same onChoose from one render to the next.
 */
interface StatusLook {
  label: string;
  /** Where it differs from the label. */
  legend?: string;
  Icon: LucideIcon;
  /**
   * For the Status badge in the detail dialog; the grid itself doesn't use it.
   */
  tone: StatusTone;
  /**
   * Border, background and text classes of a door.
   */
  tile: string;
  /**
   * Classes of the small mark in the legend.
   */
  dot: string;
}

/**
 * Typed over the full set of states, so a new state without a look fails to compile. The order of
 * the entries is the order of the legend.
 */
export const STATUS_LOOKS: Readonly<Record<LockerDisplayStatus, StatusLook>> = {
  available: {
    label: 'Disponible',
    Icon: LockOpen,
    tone: 'ok',
    tile: 'border-success/35 text-success',
    dot: 'bg-success',
  },
  reserved: {
    label: 'Reservado',
    Icon: Clock,
    tone: 'accent',
    tile: 'border-dashed border-accent-tone/60 text-accent-tone',
    dot: 'border border-accent-tone',
  },
  occupied: {
    label: 'Ocupado',
    Icon: Lock,
    tone: 'accent',
    tile: 'border-accent-tone/35 bg-tint text-accent-tone',
    dot: 'bg-accent',
  },
  'expiring-soon': {
    label: 'Por vencer',
    legend: 'Por vencer (< 7 días)',
    Icon: Hourglass,
    tone: 'warning',
    tile: 'border-warning/45 bg-tint text-warning',
    dot: 'bg-warning',
  },
  expired: {
    label: 'Vencido',
    Icon: CircleAlert,
    tone: 'danger',
    tile: 'border-danger/45 bg-tint text-danger',
    dot: 'bg-danger',
  },
  maintenance: {
    label: 'Mantenimiento',
    Icon: Wrench,
    tone: 'off',
    tile: 'border-line bg-recessed text-secondary',
    dot: 'bg-secondary',
  },
};

/**
 * The label stands in where an entry has no legend of its own; expiring-soon is the one that has.
 */
const Legend = () => (
  <ul aria-label="Estados" className="flex flex-wrap gap-x-4 gap-y-1 text-xs text-secondary">
    {Object.entries(STATUS_LOOKS).map(([status, { label, legend = label, dot }]) => (
      <li key={status} className="flex items-center gap-1.5">
        <span aria-hidden className={mergeClassNames('size-2 rounded-full', dot)} />
        {legend}
      </li>
    ))}
  </ul>
);

interface DoorProps {
  locker: DisplayedLocker;
  onChoose: (locker: DisplayedLocker) => void;
}

/**
 * Redrawn only when locker or onChoose is another reference. filterLockers passes the same locker
 * objects on, so switching the filter doesn't redraw doors that stay.
 */
const Door = memo(({ locker, onChoose }: DoorProps) => {
  const { label, Icon, tile } = STATUS_LOOKS[locker.displayStatus];
  // With a renter, the first word of the name takes the visible place and the state's label
  // remains for screen readers; the icon is hidden from them. A door under maintenance can't be
  // pressed.
  return (
    <button
      type="button"
      disabled={locker.displayStatus === 'maintenance'}
      onClick={() => onChoose(locker)}
      className={mergeClassNames(
        'relative flex h-16 min-w-0 flex-col items-start justify-between rounded-control border px-2.5 py-1.5 text-left not-disabled:hover:bg-hovered',
        tile,
      )}
    >
      <span className="flex w-full items-center justify-between gap-1">
        <span className="truncate font-medium text-main tabular-nums">{locker.number}</span>
        <Icon aria-hidden className="size-3.5 shrink-0" />
      </span>
      <span className="w-full truncate text-xs">
        <span className={locker.renterName ? 'sr-only' : undefined}>{label}</span>
        {locker.renterName && <span className="text-secondary"> {locker.renterName.split(' ', 1)[0]}</span>}
      </span>
    </button>
  );
});

/**
 * Shared by the doors and their placeholders, so the columns don't shift when the data arrives.
 */
const GRID = 'grid grid-cols-[repeat(auto-fill,minmax(6.5rem,1fr))] gap-2';

/**
 * Built once, as nothing in it varies. The index is good enough as a key because the twenty
 * placeholders never change order, and h-16 matches the height of a door.
 */
const LOADING = (
  <div className={GRID}>
    {Array.from({ length: 20 }, (_, index) => (
      <Skeleton key={index} className="h-16 rounded-control" />
    ))}
  </div>
);

/** About as many as fit in a window; each one more makes the page come later. */
const FIRST_DOORS = 110;

/** The doors beyond the window follow once the first ones are painted. */
function Doors({ lockers, onChoose }: { lockers: DisplayedLocker[]; onChoose: DoorProps['onChoose'] }) {
  // The second argument counts for the first render only: of 300 lockers, 110 are drawn at once
  // and all 300 in a deferred render after it. On later changes the previous list stays visible
  // until the new one is ready.
  const drawn = useDeferredValue(lockers, lockers.slice(0, FIRST_DOORS));
  return (
    <div className={GRID}>
      {drawn.map((locker) => (
        <Door key={locker.id} locker={locker} onChoose={onChoose} />
      ))}
    </div>
  );
}

/**
 * For a branch that has no lockers at all, as opposed to a filter that matches none. The explicit
 * space is needed because JSX drops whitespace at a line break.
 */
const FirstLocker = () => (
  <>
    Se crean en{' '}
    <PageLink href={ROUTES.SETTINGS.LOCKER_CONFIG} className="text-accent-tone hover:underline">
      Configuración de Casilleros
    </PageLink>
    , en Administración.
  </>
);

interface LockerGridProps {
  filter: LockerFilter;
  read: Read<{ lockers: DisplayedLocker[] }>;
  onChoose: (locker: DisplayedLocker) => void;
}

export function LockerGrid({ filter, read, onChoose }: LockerGridProps) {
  const lockers = read.data?.lockers;
  // The fallback list is made inside the memo: made outside, it would be a new array at each
  // render and defeat the dependency check. A steady result also spares Doors from deferring the
  // same list again.
  const shown = useMemo(() => filterLockers(lockers ?? [], filter), [lockers, filter]);
  // Emptiness is judged by the filtered list, not by what was read, and the text then tells a
  // branch without lockers from a filter without matches. The children ignore the data they are
  // offered for the same reason.
  return (
    <div className="flex flex-1 flex-col gap-4">
      <Legend />
      <DataView
        read={read}
        what="los casilleros"
        isEmpty={() => shown.length === 0}
        loading={LOADING}
        empty={
          <EmptyStateCard
            icon={<Lock />}
            title="No hay casilleros"
            description={
              lockers?.length === 0 ? <FirstLocker /> : 'No hay casilleros que coincidan con el filtro seleccionado'
            }
          />
        }
      >
        {() => <Doors lockers={shown} onChoose={onChoose} />}
      </DataView>
    </div>
  );
}
