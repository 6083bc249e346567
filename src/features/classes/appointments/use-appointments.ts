/** Appointments for screens: live reads, and the changes that the server confirms. */
import { useMemo } from 'react';
import { mapRead, type Read } from '@/common/async/read';
import type { DayString } from '@/common/days/calendar-days';
import { QUERY_KEYS, type QueryKey } from '@/common/query-keys';
import { type ReadOptions, useRecord, useRows } from '@/common/replica/use-rows';
import { IS_OPEN_APPOINTMENT } from '@/common/rules/appointments/appointment-states';
import { useServerAction } from '@/common/server/use-server-action';
import type { SqlStatement } from '@main/bridge/types/db.types';
import type { AppointmentStatus } from '@main/powersync/tables/enums';
import { type AppointmentChanges, appointmentsService, type NewAppointment } from './appointments-service';
import {
  type Appointment,
  type AppointmentFilters,
  appointmentStatement,
  buildAppointmentsQuery,
  filterAppointments,
  mapAppointmentRow,
} from './public/appointment-reads';

const KEYS = QUERY_KEYS.APPOINTMENTS;
/**
 * The suffix gives rows read from the replica a key of their own, apart from whatever is kept
 * under the plain key.
 */
const ofReplica = (key: QueryKey): QueryKey => [...key, 'replica'];

/**
 * `options` is spread last, so a caller can add `enabled` or `keepPrevious`, and would also
 * replace the mapping by passing its own `transform`.
 */
const useAppointmentRows = (key: QueryKey, { sql, params }: SqlStatement, options: ReadOptions = {}) =>
  useRows(ofReplica(key), sql, params, { transform: mapAppointmentRow, ...options });

export function useAppointments(filters?: AppointmentFilters): Read<{ appointments: Appointment[]; total: number }> {
  // What is filtered in memory reads nothing again: the next 24 hours move on every minute.
  const { specialistId, date, dateFrom, dateTo, status } = filters ?? {};
  // The key names the five filters taken out above. A filter that goes into the SQL has to be in
  // the key as well, or two different queries would share one key.
  const read = useAppointmentRows(
    KEYS.LIST(filters && { specialistId, date, dateFrom, dateTo, status }),
    buildAppointmentsQuery(filters),
  );
  // The result stays the same object until `read` or `filters` changes. Keep `filters` stable
  // between renders: an object written inline is new each time, so all rows would be filtered
  // again on every render.
  return useMemo(
    () =>
      mapRead(read, (all) => {
        const { rows, total } = filterAppointments(all, filters);
        return { appointments: rows, total };
      }),
    [read, filters],
  );
}

/** `data` is null when there is no such appointment. */
export function useAppointment(id: string): Read<Appointment | null> {
  const { sql, params } = appointmentStatement(id);
  // Hooks can't be called conditionally, so an empty id turns the read off instead. A screen may
  // call this before it knows which appointment it shows.
  return useRecord(ofReplica(KEYS.DETAIL(id)), sql, params, { transform: mapAppointmentRow, enabled: id !== '' });
}

/**
 * The optional days go into the key and the query alike, so each range is read separately. An
 * empty `specialistId` turns the read off.
 */
export const useSpecialistAppointments = (specialistId: string, dateFrom?: string, dateTo?: string) =>
  useAppointmentRows(
    KEYS.BY_SPECIALIST(specialistId, dateFrom, dateTo),
    buildAppointmentsQuery({ specialistId, dateFrom, dateTo }),
    { enabled: specialistId !== '' },
  );

/** Those of a specialist who still waits for people, from the day on. */
export const useOpenAppointmentCount = (specialistId: string, from: DayString): Read<number | null> =>
  useRecord(
    [...KEYS.BY_SPECIALIST(specialistId, from), 'open'],
    `SELECT COUNT(*) AS count FROM "APPOINTMENTS" a
     WHERE specialist_id = ? AND +date >= ? AND ${IS_OPEN_APPOINTMENT} AND +deleted_at IS NULL`,
    [specialistId, from],
    { transform: ({ count }) => Number(count) },
  );

/** Until another range is read, the appointments of the last one stay. */
export const useAppointmentsInRange = (
  dateFrom: string,
  dateTo: string,
  status?: readonly AppointmentStatus[],
): Read<Appointment[]> =>
  useAppointmentRows(
    [...KEYS.BY_DATE_RANGE(dateFrom, dateTo), status?.join() ?? ''],
    buildAppointmentsQuery({ dateFrom, dateTo, status }),
    { enabled: Boolean(dateFrom && dateTo), keepPrevious: true },
  );

interface Target {
  id: string;
}

/**
 * Spread into the hooks that change an existing appointment, so that `useServerAction` can tell
 * from the id which one a call is about. `useCreateAppointment` goes without it, as it has no
 * earlier appointment to point to.
 */
const aboutOne = { targetOf: ({ id }: Target) => id };

/**
 * In these hooks `failure` is a text of its own, while `mayHaveHappened` is a clause in the
 * subjunctive, without a capital or a full stop. Keep to that form when adding another.
 */
export const useCreateAppointment = () =>
  useServerAction({
    send: (appointment: NewAppointment) => appointmentsService.create(appointment),
    failure: 'Error al crear la cita',
    mayHaveHappened: 'la cita sí se haya agendado',
  });

export const useUpdateAppointment = () =>
  useServerAction({
    ...aboutOne,
    // The screen passes `id` and `data`; `key` comes from `useServerAction` and is handed on to
    // the service unchanged.
    send: ({ id, data }: Target & { data: AppointmentChanges }, key) => appointmentsService.update(id, data, key),
    failure: 'Error al actualizar la cita',
    mayHaveHappened: 'la cita sí se haya actualizado',
  });

export const useConfirmAppointment = () =>
  useServerAction({
    ...aboutOne,
    send: ({ id }: Target, key) => appointmentsService.confirm(id, key),
    failure: 'Error al confirmar la cita',
    mayHaveHappened: 'la cita sí se haya confirmado',
  });

export const useCompleteAppointment = () =>
  useServerAction({
    ...aboutOne,
    // The second argument is left undefined because this hook takes nothing but the id; the key
    // has to stay third.
    send: ({ id }: Target, key) => appointmentsService.complete(id, undefined, key),
    failure: 'Error al completar la cita',
    mayHaveHappened: 'la cita sí se haya completado',
  });

export const useCancelAppointment = () =>
  useServerAction({
    ...aboutOne,
    // `reason` may be left out and then reaches the service as undefined, still ahead of the key.
    send: ({ id, reason }: Target & { reason?: string }, key) => appointmentsService.cancel(id, reason, key),
    failure: 'Error al cancelar la cita',
    mayHaveHappened: 'la cita sí se haya cancelado',
  });

export const useMarkAppointmentNoShow = () =>
  useServerAction({
    ...aboutOne,
    // The key is the second argument here, as for confirming, but the third in `complete` and
    // `cancel`.
    send: ({ id }: Target, key) => appointmentsService.markNoShow(id, key),
    failure: 'Error al marcar como no presentado',
    mayHaveHappened: 'la cita sí se haya marcado como no presentado',
  });
