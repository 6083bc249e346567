/** The gym's rules for lateness, absences and pay: read live, saved on this computer. */
import { useMemo } from 'react';
import type { Read } from '@/common/async/read';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import type { QueryKey } from '@/common/query-keys';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { useRecord } from '@/common/replica/use-rows';
import {
  type AttendanceConfig,
  type AttendanceConfigInput,
  resolveAttendanceConfig,
} from '@/common/rules/payroll/attendance-config';
import { useGymContext } from '@/common/session/use-gym-context';
import { toast } from '@/common/ui/feedback/toast';
import { refusedResult } from '@main/bridge/envelope';
import { attendanceConfigLocalService } from '../records/attendance-writers';

const attendanceConfigQueryKeys = {
  all: ['attendance-config'],
  // The gym is part of the key, so one gym's rules are not served from another's entry. Without a
  // gym the key ends in null, and the read below is switched off.
  byGym: (gymId: string | null): QueryKey => ['attendance-config', gymId],
};

export interface AttendanceConfigRead extends Read<AttendanceConfig> {
  /** The defaults until the gym's own rules have been read, and where they can't be. */
  data: AttendanceConfig;
  /**
   * False also before the first read has answered, because it only tells whether a row is at hand.
   */
  hasStoredConfig: boolean;
}

export function useAttendanceConfig(): AttendanceConfigRead {
  const { gymId } = useGymContext();
  // Of several rows for a gym the one updated last wins. The save looks up its row with the same
  // filter and order, so both work on the same one.
  const read = useRecord(
    attendanceConfigQueryKeys.byGym(gymId),
    `SELECT * FROM attendance_config WHERE gym_id = ? AND deleted_at IS NULL ORDER BY ${expresionDeInstante('updated_at', 'DESC')} LIMIT 1`,
    [gymId],
    { enabled: gymId !== null },
  );
  // `data` must come after the spread, or the raw row would take the place of the resolved rules.
  // The result stays the same object for as long as `read` does.
  return useMemo(
    () => ({ ...read, data: resolveAttendanceConfig(read.data), hasStoredConfig: Boolean(read.data) }),
    [read],
  );
}

/** Takes the rules that changed. Works without a network. */
export function useSaveAttendanceConfig() {
  const { gymId } = useGymContext();
  return useLocalWrite({
    // Without a gym there is no row to address, so the save is refused before the writer is
    // called.
    write: async (values: Partial<AttendanceConfigInput>) =>
      gymId === null
        ? refusedResult('No hay gimnasio activo en la sesión')
        : attendanceConfigLocalService.upsertLocal(values, gymId),
    failure: 'No se pudo guardar la configuración del checador',
    onSuccess: () =>
      toast.success('Configuración actualizada', {
        description: 'Se guardó en este equipo y se sincroniza al recuperar conexión.',
      }),
    onError: (error) => toast.error('Error al actualizar', { description: error.message }),
  });
}
