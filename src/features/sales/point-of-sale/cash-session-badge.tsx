/** Whether the branch's drawer is open for selling, since when, and whose it is; leads to where that is changed. */
import { ROUTES } from '@/common/routing/routes';
import { useAuthStore } from '@/common/session/session';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { buttonVariants } from '@/common/ui/controls/button-variants';
import { PageLink } from '@/common/ui/controls/page-link';
import { type CashRegisterSession, colleagueOf } from '@/features/sales/drawer/public/cash-sessions';
import { elapsedText } from '@/features/sales/drawer/public/elapsed-text';

/**
 * Partial on purpose: a status without an entry here yields undefined, and the badge then offers
 * to open a session instead of describing one.
 */
const STATES: Partial<Record<CashRegisterSession['status'], { label: string; dot: string }>> = {
  OPEN: { label: 'Corte Activo', dot: 'animate-pulse bg-success' },
  PAUSED: { label: 'Corte Pausado', dot: 'bg-warning' },
};

interface CashSessionBadgeProps {
  /** Undefined until it is read, and when it can't be. */
  session: CashRegisterSession | null | undefined;
  /**
   * Has to be true while the first read runs, because an undefined session with this false is
   * shown as a failed read.
   */
  isLoading: boolean;
  /**
   * Whatever it returns is dropped, a promise included, so a failure must show up again through
   * `session` and `isLoading`.
   */
  retry: () => unknown;
}

export function CashSessionBadge({ session, isLoading, retry }: CashSessionBadgeProps) {
  const userId = useAuthStore((state) => state.user?.id);
  // Loading is ruled out before undefined is looked at, since undefined stands for both "not read
  // yet" and "could not be read"; the other way round, each first load would flash the error.
  if (isLoading) return <span className="animate-pulse px-3 text-sm text-secondary">Cargando...</span>;
  // "Abrir Corte" would send the cashier to open a second one.
  if (session === undefined)
    return (
      <span role="alert" className="flex items-center gap-3 text-sm text-danger">
        No se pudo leer el corte
        <Button variant="neutral" onClick={() => void retry()}>
          Reintentar
        </Button>
      </span>
    );
  // A null session gives null and a status outside STATES gives undefined; both are falsy and lead
  // to the primary "Abrir Corte" link.
  const state = session && STATES[session.status];
  // Drawn only beside an open or paused state, and a falsy result leaves the name out.
  const owner = colleagueOf(session, userId);
  return (
    <PageLink
      isAction={!state}
      href={ROUTES.SALES.DAY_SALES}
      className={mergeClassNames(
        buttonVariants({ variant: state ? 'neutral' : 'primary', hasIcon: true }),
        'font-normal',
      )}
    >
      {state ? (
        <>
          <span aria-hidden className={`size-1.5 rounded-full ${state.dot}`} />
          {state.label}
          <span className="text-secondary tabular-nums">• {elapsedText(session.openedAt, session.closedAt)}</span>
          {owner && <span className="max-w-48 truncate font-medium text-warning">• de {owner}</span>}
        </>
      ) : (
        'Abrir Corte'
      )}
    </PageLink>
  );
}
