/** Who did what to an expense, and when. */
import { ClipboardList } from 'lucide-react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatMoment } from '@/common/days/date-texts';
import { MemberAvatar } from '@/common/people/member-avatar';
import { personFullName, personInitials } from '@/common/people/person-name';
import { EventEntry, EventLog } from '@/common/ui/display/event-log';
import { DataView, FailedNotice } from '@/common/ui/feedback/data-view';
import { type ExpenseHistoryEntry, useExpenseHistory } from './use-expense-history';

/**
 * Keyed by plain string, because an entry may bring an action that isn't listed. That one is shown
 * in lowercase: MOVED reads "moved".
 */
const ACTION_PHRASES: Record<string, string> = {
  CREATED: 'creó este gasto',
  APPROVED: 'aprobó este gasto',
  REJECTED: 'rechazó este gasto',
  PAID: 'registró el pago',
  CANCELLED: 'canceló este gasto',
  UPDATED: 'actualizó este gasto',
};

export function ExpenseHistoryTimeline({ expenseId }: { expenseId: string }) {
  const history = useExpenseHistory(expenseId);
  // Comes before DataView so that a failure has its own title and isn't taken for an empty
  // history. It also replaces entries that were already on screen.
  if (history.error)
    return (
      <FailedNotice
        title="Error al cargar el historial"
        message="No se pudo obtener el historial del gasto"
        retry={() => void history.refetch()}
      />
    );
  return (
    <DataView
      read={history}
      empty={{
        icon: <ClipboardList aria-hidden />,
        title: 'No hay historial disponible',
        description: 'Este gasto aún no tiene registros de cambios',
      }}
    >
      {(entries) => (
        <EventLog label="Historial del gasto">
          {entries.map((entry) => (
            <Entry key={entry.id} entry={entry} />
          ))}
        </EventLog>
      )}
    </DataView>
  );
}

/**
 * The user's names are null when the replica lacks that user. The fallbacks use || because an
 * empty name has to trigger them as well; a missing or empty comment leaves the detail out.
 */
function Entry({ entry }: { entry: ExpenseHistoryEntry }) {
  const { action, comments } = entry;
  const who = personFullName(entry) || 'Usuario desconocido';
  const initials = personInitials(entry) || '??';
  return (
    <EventEntry
      marker={<MemberAvatar foto={entry.profilePictureUrl} nombre={who} iniciales={initials} />}
      title={
        <>
          <b className="font-semibold">{who}</b> {ACTION_PHRASES[action] ?? action.toLowerCase()}
        </>
      }
      time={formatMoment(entry.changeDate, useGymTimeZone())}
      detail={comments && <i>&quot;{comments}&quot;</i>}
    />
  );
}
