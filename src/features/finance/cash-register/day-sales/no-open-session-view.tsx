/** Where the day begins: no session is open, so that nothing can be charged yet. */
import { CirclePlay, LockOpen, Wallet } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { SensitiveValue } from '@/common/access-guards/sensitive-value';
import { useNoSaleReason } from '@/common/access-guards/use-no-sale-reason';
import { unwrapRead } from '@/common/async/read';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatDayTime } from '@/common/days/date-texts';
import { formatMoney } from '@/common/money/money-display';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { useAuthStore } from '@/common/session/session';
import { useGymContext } from '@/common/session/use-gym-context';
import { useRowsOwner } from '@/common/session/use-rows-owner';
import { labelOf } from '@/common/text/codes';
import { Button } from '@/common/ui/controls/button';
import { Card, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { DataView } from '@/common/ui/feedback/data-view';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { Notice } from '@/common/ui/feedback/notice';
import { toast } from '@/common/ui/feedback/toast';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { type CashRegisterSession, SESSION_STATUS_LABELS } from '@/features/sales/drawer/public/cash-sessions';
import { elapsedText } from '@/features/sales/drawer/public/elapsed-text';
import { useCashRegisterSessions } from '@/features/sales/drawer/public/use-cash-sessions';
import { useResumeCashSession } from '../use-cash-session-steps';
import { OpenCashSessionDialog } from './open-cash-session-dialog';

/**
 * Shown as a standing alert and again as the toast when somebody presses the button anyway.
 */
const NO_BRANCH = 'Usuario sin sucursal asignada. Contacta al administrador.';
const OWN_SESSION =
  'Ya tienes un corte de caja sin cerrar. Ciérralo antes de abrir otro: el servidor sólo admite uno por persona y rechazaría este.';
/**
 * Ends both warnings below, the one before the first sync and the one without a connection: in
 * either case opening is allowed, though the server may refuse the session later.
 */
const WHAT_HAPPENS =
  'Puedes abrirlo igual y cobrar: la venta se registra aunque el servidor no acepte el corte, pero en ese caso no quedará en ningún corte.';

/**
 * Says what could make the server refuse a new session, strongest reason first. The order of the
 * returns matters: a session known to be the user's own is a certainty and outranks the doubts
 * about sync and connection, and `connected` is worth asking about only once a sync has finished.
 */
function OpeningNotice({ ownSession }: { ownSession: CashRegisterSession | null }) {
  const { initialized, hasSynced, connected } = useSyncStatus();
  // When the rows here are a colleague's, the terminal has synced before, just not for this user.
  // That changes the title, and the text then adds "aquí o", since the session that can't be seen
  // may have been opened on this very terminal.
  const isFirstSync = useRowsOwner() !== 'a colleague';
  if (ownSession)
    return (
      <Alert
        kind="warning"
        title={`Ya tienes un corte de caja sin cerrar (${labelOf(SESSION_STATUS_LABELS, ownSession.status)})`}
      >
        El servidor sólo admite un corte abierto por persona, así que rechazaría uno nuevo. Cierra el que tienes antes
        de abrir otro.
      </Alert>
    );
  // Nothing is known yet: a warning that goes away by itself only frightens.
  if (!initialized) return null;
  // Until the first sync ends, finding no session of one's own proves nothing, so the text speaks
  // of not knowing instead of claiming that there is none.
  if (!hasSynced)
    return (
      <Alert
        kind="warning"
        title={
          isFirstSync
            ? 'Esta terminal aún no termina su primera sincronización.'
            : 'Tus datos aún no llegan a esta terminal.'
        }
      >
        Todavía no sabemos si ya tienes un corte abierto {isFirstSync ? '' : 'aquí o '}en otra caja: si lo tienes, el
        servidor rechazará este. {WHAT_HAPPENS}
      </Alert>
    );
  // Here there are rows, but they are as old as the last sync. A session opened on another
  // terminal since then is missing from them.
  if (!connected)
    return (
      <Alert kind="warning" title="Esta terminal está sin conexión.">
        Lo que sabemos de tus cortes es de la última vez que sincronizó: si abriste caja en otra terminal desde
        entonces, aquí no se ve y el servidor rechazará este. {WHAT_HAPPENS}
      </Alert>
    );
  // Synced and connected, so there is nothing to warn of.
  return null;
}

/**
 * Shows up to five sessions of the branch. Mounted only with a branch, so the query needs no null
 * case.
 */
function RecentSessions({ branchId }: { branchId: string }) {
  const zone = useGymTimeZone();
  // Renders again every minute and hands `elapsedText` a new `now`, so a duration that is still
  // running doesn't stand still on a screen left open.
  const now = useClockTick(60_000);
  const recent = unwrapRead(useCashRegisterSessions({ branchId, pageSize: 5 }));
  // Nobody else receives their colleagues' sessions.
  const seesAll = usePermissionGuard({ module: 'cash_cut', permissionLevel: 'read' }).hasAccess;
  // An empty list can mean two things to somebody who sees only their own sessions: that there are
  // none, or that the rows here are still a colleague's and theirs haven't arrived.
  const ownTitle =
    useRowsOwner() === 'a colleague'
      ? 'Tus cortes aún no llegan a esta computadora'
      : 'Aún no has abierto cortes de caja aquí';
  // Whoever may read all sessions gets the neutral text, since for them the list isn't about their
  // own history.
  const emptyTitle = seesAll ? 'No hay historial de cortes disponible' : ownTitle;
  return (
    <Card className="min-h-40">
      <CardHeader className="pb-3">
        <CardTitle>Historial de Cortes Recientes</CardTitle>
        <CardDescription>{seesAll ? 'Últimos cortes de caja cerrados' : 'Tus últimos cortes de caja'}</CardDescription>
      </CardHeader>
      <DataView
        read={recent}
        what="los cortes"
        loading={<LoadingSpinner text="Cargando historial..." className="m-auto" />}
        empty={{ title: emptyTitle }}
      >
        {(sessions) => (
          <Table>
            <TableHeader>
              <tr>
                <TableHead>Fecha</TableHead>
                <TableHead>Usuario</TableHead>
                <TableHead className="text-right">Ventas</TableHead>
                <TableHead className="text-right">Duración</TableHead>
              </tr>
            </TableHeader>
            <TableBody>
              {sessions.map(({ id, openedAt, closedAt, user, totalSales }) => (
                <TableRow key={id}>
                  <TableCell className="font-medium">{formatDayTime(openedAt, zone)}</TableCell>
                  <TableCell>{user?.name || user?.email || 'N/A'}</TableCell>
                  <TableCell className="text-right">
                    <SensitiveValue figure="sales.day_sales.cut_figures">{formatMoney(totalSales)}</SensitiveValue>
                  </TableCell>
                  <TableCell className="text-right">{elapsedText(openedAt, closedAt, now)}</TableCell>
                </TableRow>
              ))}
            </TableBody>
          </Table>
        )}
      </DataView>
    </Card>
  );
}

/** `paused`: the branch's session that is paused, the user's own or somebody else's. */
export function NoOpenSessionView({ paused }: { paused: CashRegisterSession | null }) {
  // Handles two situations on one screen: nothing open at all, and a paused session. If the paused
  // one is the user's own, it can be resumed and blocks opening another; if it is somebody else's,
  // it changes nothing here. Once a session is open, the page's query replaces this view.
  const { branchId } = useGymContext();
  const userId = useAuthStore(({ user }) => user?.id);
  const navigate = useAppNavigate();
  // When there is a reason why this user can't sell, the view stays put after opening. Without
  // one, the dialog's `onSuccess` goes on to the sales list.
  const noSaleReason = useNoSaleReason();
  const [isOpening, setOpening] = useState(false);
  const resuming = useResumeCashSession();
  // With user u1, a paused session of u2 gives null and u1 may open one. While the user's id is
  // unknown the session counts as own, so doubt leads to a refusal and not to a second session.
  const own = paused && (!userId || paused.userId === userId) ? paused : null;

  // The button stays enabled and explains itself on a click. The branch is checked first, because
  // without one the dialog below isn't even mounted and setting `isOpening` would show nothing.
  const openOrRefuse = () => {
    if (!branchId) toast.error(NO_BRANCH);
    else if (own) toast.error(OWN_SESSION, { duration: 8000 });
    else setOpening(true);
  };
  // Passing both outcomes to one `then` means that a rejected mutation ends in the error toast and
  // not as an unhandled rejection. Nothing is navigated or set on success.
  const resume = () =>
    own &&
    resuming.mutateAsync(own.id).then(
      () => toast.success('Corte de caja reanudado'),
      (error: Error) => toast.error('No se pudo reanudar el corte de caja', { description: error.message }),
    );

  // The opening dialog is mounted only when user and branch are both known, since it takes them as
  // plain strings. `PermissionGuard` wraps both buttons, so a role that can't open sessions can't
  // resume one from here either and reads the fallback instead.
  return (
    <Page>
      <PageHeader title="Ventas del Corte" subtitle="No hay un corte de caja activo" showDate />
      {branchId ? <OpeningNotice ownSession={own} /> : <Alert kind="warning">{NO_BRANCH}</Alert>}
      <Card className="py-6">
        <Notice
          icon={<Wallet aria-hidden />}
          title="Sin Corte Activo"
          description="Abre un nuevo corte de caja para comenzar a registrar ventas. Las ventas se asociarán automáticamente al corte activo."
          action={
            <PermissionGuard
              access="sales.day_sales.open_session"
              fallback={<p className="text-sm">Tu rol no abre cortes de caja: pídele ese permiso a gerencia.</p>}
            >
              {own && (
                <Button icon={<CirclePlay aria-hidden />} isLoading={resuming.isPending} onClick={resume}>
                  Reanudar
                </Button>
              )}
              <Button variant={own ? 'neutral' : 'primary'} icon={<LockOpen aria-hidden />} onClick={openOrRefuse}>
                Abrir Corte de Caja
              </Button>
            </PermissionGuard>
          }
        />
      </Card>
      {branchId && <RecentSessions branchId={branchId} />}
      {userId && branchId && (
        <OpenCashSessionDialog
          open={isOpening}
          onOpenChange={setOpening}
          userId={userId}
          branchId={branchId}
          onSuccess={() => noSaleReason || navigate(ROUTES.SALES.LIST)}
        />
      )}
    </Page>
  );
}
