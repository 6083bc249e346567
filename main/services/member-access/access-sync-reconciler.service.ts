/** Keeps the terminals in step with the replica. Each sweep looks for credentials that differ, then works off the outbox. */
import { MINUTE_MS } from '@/common/days/time-zones';
import type { AccessContext } from '../access/access-context';
import type { DriftScan } from './drift-scan';
import type { FormerBranch } from './former-branch';
import type { FormerStaffScan } from './former-staff';
import type { OutboxPass } from './outbox-pass';
import { type KickReason, RECONCILER_TAG as TAG, type SyncOutbox } from './sync-outbox';
import type { TerminalCapacityService } from './terminal-capacity';

const RECONCILER_FIRST_SWEEP_MS = 45_000;
const RECONCILER_SWEEP_MS = 60_000;
const RECONCILER_KICK_MS = 8000;
const DRIFT_SCAN_INTERVAL_MS = 30 * MINUTE_MS;
const CAPACITY_CHECK_INTERVAL_MS = 15 * MINUTE_MS;
/** So that the next sweep still finds what came in just before an outage. */
const JUST_BEFORE_MS = 2 * RECONCILER_SWEEP_MS;
const ENQUEUE_WAIT_MAX_MS = 5000;
const ENQUEUE_POLL_MS = 100;

type SweepReason = 'boot' | 'interval' | KickReason;

interface Collaborators {
  outbox: Pick<SyncOutbox, 'enqueueMany'>;
  formerStaff: Pick<FormerStaffScan, 'scanForStaleStaffCredentials' | 'scanForChangedStaff'>;
  formerBranch: Pick<FormerBranch, 'closeNotedDoors'>;
  scanForStaleMembershipValidity: DriftScan;
  capacity: Pick<TerminalCapacityService, 'mantenerCapacidadDeTerminales'>;
  runPass: OutboxPass;
}

export function createAccessSyncReconciler({ clock, replica }: AccessContext, collaborators: Collaborators) {
  const { outbox, formerStaff, formerBranch, scanForStaleMembershipValidity, capacity, runPass } = collaborators;
  const timers = new Map<'boot' | 'interval' | 'kick', () => void>();
  let running = false;
  /** When the replica last had the changes of other desks. */
  let currentAt = -Infinity;

  /** A scan that fails waits out its spacing too, and never stops the sweep. */
  function spacedScan(spacingMs: number, failureText: string, scan: () => Promise<void>) {
    let lastAt = -Infinity;
    return async () => {
      const since = clock.now() - lastAt;
      if (since >= 0 && since < spacingMs) return;
      lastAt = clock.now();
      await scan().catch((error: unknown) => console.error(`${TAG} ${failureText}:`, error));
    };
  }

  async function scanForValidityDrift(): Promise<void> {
    const { divergentes, encolados, revisados } = await scanForStaleMembershipValidity();
    if (encolados > 0)
      console.log(
        `${TAG} Deriva de vigencia: ${divergentes} divergente(s), ${encolados} encolado(s) de ${revisados} socio(s) revisado(s)`,
      );
  }

  /** Nothing else tells the terminals of a dismissal. */
  const staffScans = [
    spacedScan(0, 'Falló el barrido de credenciales de ex-personal', formerStaff.scanForStaleStaffCredentials),
    spacedScan(0, 'Falló el barrido de cambios del personal', formerStaff.scanForChangedStaff),
  ];
  const scans = [
    spacedScan(0, 'Falló el cierre de puertas de una sucursal anterior', formerBranch.closeNotedDoors),
    spacedScan(DRIFT_SCAN_INTERVAL_MS, 'Falló el barrido de deriva de vigencia', scanForValidityDrift),
    spacedScan(
      CAPACITY_CHECK_INTERVAL_MS,
      'Falló la revisión de capacidad de los terminales',
      capacity.mantenerCapacidadDeTerminales,
    ),
  ];

  /** With the data of yesterday, a scan would undo what other desks have written on the terminals since. */
  async function scanWhatIsCurrent(): Promise<void> {
    const isCurrent = replica.isCurrent();
    if (isCurrent) currentAt = clock.now();
    const wasJustCurrent = Math.abs(clock.now() - currentAt) < JUST_BEFORE_MS;
    for (const scan of [...(wasJustCurrent ? staffScans : []), ...(isCurrent ? scans : [])]) await scan();
  }

  async function runOnce(reason: SweepReason): Promise<void> {
    if (running || !replica.isInitialized()) return;
    running = true;
    try {
      await scanWhatIsCurrent();
      await runPass(reason);
    } finally {
      running = false;
    }
  }

  function schedule(timer: 'boot' | 'interval' | 'kick', delayMs: number, reason: SweepReason): void {
    timers.get(timer)?.();
    const cancel = clock.after(delayMs, () => {
      if (timer === 'interval') schedule(timer, delayMs, reason);
      runOnce(reason).catch((error: unknown) => console.error(`${TAG} Falló el barrido (${reason}):`, error));
    });
    timers.set(timer, cancel);
  }

  return {
    name: 'access sync reconciler',
    runOnce,

    /** A burst of enqueues gets one sweep, after the last of them. */
    kick: (reason: KickReason): void => schedule('kick', RECONCILER_KICK_MS, reason),

    /** Gives a running sweep a moment to end, since the one that the enqueue asks for can't start beside it. */
    async enqueueMany(memberIds: readonly string[]): Promise<number> {
      if (memberIds.length === 0) return 0;
      for (let waited = 0; running && waited < ENQUEUE_WAIT_MAX_MS; waited += ENQUEUE_POLL_MS)
        await clock.sleep(ENQUEUE_POLL_MS);
      return outbox.enqueueMany(memberIds);
    },

    start(): void {
      if (timers.has('interval')) return;
      schedule('boot', RECONCILER_FIRST_SWEEP_MS, 'boot');
      schedule('interval', RECONCILER_SWEEP_MS, 'interval');
      console.log(`${TAG} started`);
    },

    /** A sweep that is running finishes. */
    stop(): void {
      for (const cancel of timers.values()) cancel();
      timers.clear();
    },
  };
}

export type AccessSyncReconciler = ReturnType<typeof createAccessSyncReconciler>;
