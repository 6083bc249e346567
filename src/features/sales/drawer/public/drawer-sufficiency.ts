/** Before any payment out of the drawer: which drawer pays, and whether it holds enough. The server has the last word. */
import { compareCents, type Pesos, roundMoney, toCents } from '@/common/money/cents';
import { subtractMoney } from '@/common/rules/sales/drawer-cash';
import { useAuthStore } from '@/common/session/session';
import { useGymContext } from '@/common/session/use-gym-context';
import { colleagueOf } from './cash-sessions';
import type { DrawerPayrollLine } from './drawer-wages';
import { useCashSessionDaySummary } from './use-cash-day-summary';
import { useCurrentCashSession } from './use-cash-sessions';

export interface EfectivoDelCajon {
  /** It isn't known yet whether a session is open. */
  isLoading: boolean;
  /** Of the branch's current session, while it is open. */
  sessionId: string | null;
  /** Its expected cash; null until that is read. */
  enCaja: Pesos | null;
  /** The name of whoever opened it, unless that is the signed-in user. */
  deOtraPersona: string | null;
  /** The session or its figures could not be read. */
  errorDelResumen: { message: string } | null;
  reintentar: () => void;
  abiertoEn: string | null;
  sueldosPagados: readonly DrawerPayrollLine[];
}

export type EstadoDelEfectivo =
  | { estado: 'sin-turno' | 'consultando' }
  | { estado: 'sin-importe'; enCaja: Pesos }
  | { estado: 'no-alcanza'; enCaja: Pesos; faltan: Pesos }
  | { estado: 'alcanza'; enCaja: Pesos; quedan: Pesos };

const NO_WAGES: readonly DrawerPayrollLine[] = [];

/** Follows every payment, movement and wage of the drawer, also offline. */
export function useEfectivoDelCajon({ registerId }: { registerId?: string } = {}): EfectivoDelCajon {
  const { branchId } = useGymContext();
  const userId = useAuthStore((state) => state.user?.id);
  const current = useCurrentCashSession({ branchId, registerId }, { enabled: branchId !== null });
  const session = current.data?.status === 'OPEN' ? current.data : null;
  const summary = useCashSessionDaySummary(session?.id);
  return {
    isLoading: current.isLoading,
    sessionId: session?.id ?? null,
    enCaja: summary.data?.cashDrawer.expectedCash ?? null,
    deOtraPersona: colleagueOf(session, userId),
    errorDelResumen: current.error ?? summary.error,
    reintentar: () => void (session ? summary : current).refetch(),
    abiertoEn: session?.openedAt ?? null,
    sueldosPagados: summary.data?.drawerPayroll ?? NO_WAGES,
  };
}

/** An amount equal to the drawer's cash suffices. */
export function estadoDelEfectivo(
  drawer: Pick<EfectivoDelCajon, 'sessionId' | 'enCaja'> &
    Partial<Pick<EfectivoDelCajon, 'isLoading' | 'errorDelResumen'>>,
  importe: Pesos | null,
): EstadoDelEfectivo {
  // While it can't be told whether one is open, nobody is sent to open another.
  if (!drawer.sessionId) return { estado: drawer.isLoading || drawer.errorDelResumen ? 'consultando' : 'sin-turno' };
  if (drawer.enCaja === null) return { estado: 'consultando' };
  const enCaja = roundMoney(drawer.enCaja);
  if (importe === null || !(importe > 0)) return { estado: 'sin-importe', enCaja };
  return compareCents(toCents(importe), toCents(enCaja)) > 0
    ? { estado: 'no-alcanza', enCaja, faltan: subtractMoney(importe, enCaja) }
    : { estado: 'alcanza', enCaja, quedan: subtractMoney(enCaja, importe) };
}
