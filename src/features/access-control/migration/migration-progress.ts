/** The steps of a terminal's move, as the main process reports them. */
import type { MoveProgressPush } from '@main/bridge/types/terminal-network.types';

const IP_MIGRATION_STEP_LABELS = {
  'temp-ip': 'Acceso temporal a la red del terminal',
  'set-network': 'Aplicando la red nueva en el terminal',
  reprobe: 'Verificando el terminal en la IP nueva',
  persist: 'Guardando la IP nueva en la base',
  'cleanup-temp-ip': 'Limpiando el acceso temporal',
};

type StepKey = keyof typeof IP_MIGRATION_STEP_LABELS;

export interface MigrationStep {
  key: StepKey;
  label: string;
  status: 'pending' | 'running' | 'ok' | 'error';
  detail?: string | undefined;
}

export function ipMigrationSteps(move: { needsTempAccess: boolean; willPersist: boolean }): MigrationStep[] {
  const keys: (StepKey | false)[] = [
    move.needsTempAccess && 'temp-ip',
    'set-network',
    'reprobe',
    move.willPersist && 'persist',
    move.needsTempAccess && 'cleanup-temp-ip',
  ];
  return keys
    .filter((key) => key !== false)
    .map((key, index) => ({ key, label: IP_MIGRATION_STEP_LABELS[key], status: index === 0 ? 'running' : 'pending' }));
}

/** The move itself may have succeeded; this computer keeps the borrowed address until somebody takes it off. */
export function leftoverAddressNotice(steps: readonly MigrationStep[], interfaceAlias: string): string | null {
  const cleanup = steps.find(({ key, status }) => key === 'cleanup-temp-ip' && status === 'error');
  if (!cleanup) return null;
  const cause = /cancel/i.test(cleanup.detail ?? '')
    ? 'no se aceptó el permiso de Windows para quitarla.'
    : `no se pudo quitar. ${cleanup.detail ?? ''}`.trim();
  return `Quedó una dirección temporal en ${interfaceAlias}: ${cause}`;
}

export function applyMoveProgress(
  steps: readonly MigrationStep[],
  { step: key, ok, detail }: Omit<MoveProgressPush, 'requestId'>,
): readonly MigrationStep[] {
  if (key === 'error') {
    const failed = steps.find(({ status }) => status === 'running') ?? steps.find(({ status }) => status === 'pending');
    return steps.map((step) => (step === failed ? { ...step, status: 'error', detail } : step));
  }

  const reported = steps.findIndex((step) => step.key === key);
  if (reported < 0) return steps;
  // Each probe at the new address is reported: one without an answer isn't the end yet.
  const status = ok ? 'ok' : key === 'reprobe' ? 'running' : 'error';
  // The cleanup also follows a failure, so it says nothing about the other steps.
  const advances = ok && key !== 'cleanup-temp-ip';
  return steps.map((step, index) => {
    if (index === reported) return { ...step, status, detail };
    if (advances && index < reported && step.status !== 'error') return { ...step, status: 'ok' };
    if (advances && index === reported + 1 && step.status === 'pending') return { ...step, status: 'running' };
    return step;
  });
}
