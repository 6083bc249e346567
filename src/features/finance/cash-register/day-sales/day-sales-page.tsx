/** The cashier's home: where the drawer is opened, watched over the day and closed. */
import { useState } from 'react';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { useGymContext } from '@/common/session/use-gym-context';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { MAIN_REGISTER_ID } from '@/features/sales/drawer/public/cash-sessions';
import { useCurrentCashSession } from '@/features/sales/drawer/public/use-cash-sessions';
import { CloseCashSessionDialog } from '../closing/close-cash-session-dialog';
import { NoOpenSessionView } from './no-open-session-view';
import { OpenSessionView } from './open-session-view';

/**
 * `closingId` lives here, above both children: `SessionView` sets it when the cashier asks to
 * close, and the dialog clears it when it is done. The dialog gets the id and not the session, so
 * it doesn't depend on what the query returns once the session stops being open.
 */
export function DaySalesPage() {
  const { branchId } = useGymContext();
  const [closingId, setClosingId] = useState<string | null>(null);
  return (
    <>
      <SessionView branchId={branchId} onClose={setClosingId} />
      {/* Beside the view: closing changes the view, and the dialog goes on to the ticket. */}
      {closingId && <CloseCashSessionDialog sessionId={closingId} onClose={() => setClosingId(null)} />}
    </>
  );
}

/**
 * Picks one of four screens from a single query. Data that has arrived goes first, so an error
 * matters only while `session` is still undefined.
 */
function SessionView({ branchId, onClose }: { branchId: string | null; onClose: (sessionId: string) => void }) {
  // With no branch the query stays off, and `data` stays undefined for good.
  const current = useCurrentCashSession({ branchId, registerId: MAIN_REGISTER_ID }, { enabled: branchId !== null });
  const { data: session, error, refetch } = current;
  if (session?.status === 'OPEN') return <OpenSessionView session={session} onClose={() => onClose(session.id)} />;
  // Undefined means "not known yet", null means "no session", and a session that gets this far has
  // a status other than OPEN. The branch test belongs here because the disabled query would
  // otherwise leave the spinner turning forever.
  if (session !== undefined || branchId === null) return <NoOpenSessionView paused={session ?? null} />;
  // Without knowing, nobody opens a second drawer.
  return (
    <Page fill>
      <PageHeader title="Ventas del Corte" />
      {error ? (
        <FailedNotice what="los datos del corte" message={error.message} retry={() => void refetch()} />
      ) : (
        <LoadingSpinner text="Cargando información del corte..." className="m-auto" />
      )}
    </Page>
  );
}
