/** Machines whose service is near or past, each with a shortcut to ask for it. */
import { Wrench } from 'lucide-react';
import type { ReactNode } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import type { AccessKey } from '@/common/access/access-tree';
import { ROUTES } from '@/common/routing/routes';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { PageLink } from '@/common/ui/controls/page-link';
import { dueLabel, type DueState, type EquipmentDueStatus } from './equipment-due';

/**
 * Shows the first machines of a list as coloured rows, each with a link, its due text and, where
 * allowed, a button that asks for maintenance. The status of an item passes through a tone
 * function, and the tone picks the classes of the row and its dot. Nothing is stored or sorted
 * here: the caller gives the order, hears of a press through onRequest and does the rest.
 */
type Tone = 'danger' | 'warning' | 'neutral';

/**
 * Both gradient stops of a tone are the same colour, so a row looks flat.
 */
const TONES: Record<Tone, { row: string; dot: string }> = {
  danger: { row: 'from-danger-soft to-danger-soft', dot: 'bg-danger' },
  warning: { row: 'from-warning-soft to-warning-soft', dot: 'bg-warning' },
  neutral: { row: 'from-recessed to-recessed', dot: 'bg-secondary' },
};

/**
 * Null falls through to neutral, as does any status besides overdue, critical and warning.
 */
function defaultTone(status: DueState | null): Tone {
  if (status === 'overdue' || status === 'critical') return 'danger';
  return status === 'warning' ? 'warning' : 'neutral';
}

interface MaintenanceDueListProps {
  items: readonly EquipmentDueStatus[];
  /**
   * Takes a list, although a row passes just its own machine.
   */
  onRequest: (items: EquipmentDueStatus[]) => void;
  /** The right to ask for maintenance here. */
  solicitar?: AccessKey;
  isLoading?: boolean;
  /**
   * Rows shown at most. With 10 items and a limit of 6, the first 6 appear and moreLabel receives
   * 4.
   */
  limit?: number;
  emptyLabel?: ReactNode;
  moreLabel?: (hidden: number) => ReactNode;
  /**
   * Replaces the default rule altogether, so it must also answer for a null status.
   */
  toneFor?: (status: DueState | null) => Tone;
}

export function MaintenanceDueList(props: MaintenanceDueListProps) {
  // Without solicitar no row has a button. With it, a machine that has an open order still gets
  // none, just the words "ya solicitado".
  const { items, onRequest, solicitar, isLoading = false, limit = 6, toneFor = defaultTone } = props;
  const { emptyLabel = 'Ningún equipo requiere mantenimiento ahora mismo.' } = props;
  const { moreLabel = (hidden) => `y ${hidden} equipos más en la pestaña Equipos.` } = props;
  // Loading is checked before emptiness; otherwise a list still on its way would claim that no
  // machine needs service.
  if (isLoading) return <p className="text-secondary">Cargando…</p>;
  if (items.length === 0) return <p className="text-secondary">{emptyLabel}</p>;
  return (
    <div className="@container">
      <ul className="grid gap-1.5 @2xl:grid-cols-2">
        {items.slice(0, limit).map((item) => {
          const tone = TONES[toneFor(item.status)];
          return (
            <li
              key={item.id}
              className={mergeClassNames(
                'flex min-h-11 items-center gap-2.5 rounded-control bg-card bg-linear-to-r px-3 py-1.5',
                tone.row,
              )}
            >
              <span aria-hidden className={mergeClassNames('size-2 shrink-0 rounded-full', tone.dot)} />
              <div className="min-w-0 flex-1">
                <PageLink
                  href={ROUTES.MAINTENANCE.DETAIL(item.id)}
                  className="block truncate font-medium hover:underline"
                  title={item.name}
                >
                  {item.name}
                </PageLink>
                <p className="text-xs text-secondary">
                  {dueLabel(item.daysUntilDue)}
                  {item.hasOpenOrder && ' · ya solicitado'}
                </p>
              </div>
              {solicitar && !item.hasOpenOrder && (
                <PermissionGuard access={solicitar}>
                  <Button
                    variant="neutral"
                    size="small"
                    icon={<Wrench aria-hidden />}
                    aria-label={`Solicitar mantenimiento de ${item.name}`}
                    onClick={() => onRequest([item])}
                  >
                    Solicitar
                  </Button>
                </PermissionGuard>
              )}
            </li>
          );
        })}
      </ul>
      {items.length > limit && <p className="mt-2 text-sm text-secondary">{moreLabel(items.length - limit)}</p>}
    </div>
  );
}
