/** This computer's terminals, of every branch. The list isn't live: it is read on mount and after each change made here. */
import { useQuery } from '@tanstack/react-query';
import { useId } from 'react';
import type { Read } from '@/common/async/read';
import type { RequestArguments } from '@main/bridge/contract';
import type { ResultEnvelope } from '@main/bridge/envelope';
import type { DeviceWithBranch } from '@main/bridge/types/terminals.types';
import { answerOf } from './bridge-answer';

const NONE: DeviceWithBranch[] = [];
const NOT_LOADED = 'Error al cargar dispositivos';

const bridge = () => window.api!.accessControl;

async function loadDevices(): Promise<DeviceWithBranch[]> {
  const answer = await answerOf(() => bridge().listDevices(), { log: 'Error loading devices:', code: 'LOAD_ERROR' });
  if (!answer.success) throw new Error(NOT_LOADED, { cause: answer.error });
  return answer.data;
}

export function useAccessControlDevices() {
  // A key for each screen: the supervisor changes the registry unannounced, so another screen's copy may be old.
  const query = useQuery({ queryKey: ['terminals', useId()], queryFn: loadDevices, gcTime: 0, retry: false });
  const refetch = () => query.refetch();
  /** After a failed reload it has both the earlier list and the error. */
  const read: Read<DeviceWithBranch[]> = query;

  async function reloadAfter<T>(change: Promise<ResultEnvelope<T>>) {
    const answer = await change;
    if (answer.success) await refetch();
    return answer;
  }

  return {
    read,
    devices: query.data ?? NONE,
    loading: query.isFetching,
    refetch,
    addDevice: (...device: RequestArguments<'db:access-control:add-device'>) =>
      reloadAfter(
        answerOf(() => bridge().addDevice(...device), {
          log: 'Error adding device:',
          code: 'ADD_ERROR',
          message: 'Error al agregar dispositivo',
        }),
      ),
    updateDevice: (...change: RequestArguments<'db:access-control:update-device'>) =>
      reloadAfter(
        answerOf(() => bridge().updateDevice(...change), {
          log: 'Error updating device:',
          code: 'UPDATE_ERROR',
          message: 'Error al actualizar dispositivo',
        }),
      ),
    deleteDevice: (id: string) =>
      reloadAfter(
        answerOf(() => bridge().deleteDevice(id), {
          log: 'Error deleting device:',
          code: 'DELETE_ERROR',
          message: 'Error al eliminar dispositivo',
        }),
      ),
    async testConnection(id: string) {
      const answer = await answerOf(() => bridge().testConnection(id), {
        log: 'Error testing connection:',
        code: 'TEST_ERROR',
        message: 'Error al probar conexión',
      });
      await refetch();
      return answer;
    },
  };
}

export type TerminalRegistry = ReturnType<typeof useAccessControlDevices>;
