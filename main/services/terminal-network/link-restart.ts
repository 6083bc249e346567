/** Restarts the adapter that serves a terminal, which does what unplugging it and plugging it in again would. */
import { errorResult, notFoundResult, okResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { RestartLinkErrorCode, RestartTerminalLinkResult } from '@main/bridge/types/terminal-network.types';
import type { AccessContext } from '../access/access-context';
import type { TerminalSignals } from '../door/terminal-signals';
import type { ElevationService } from '../elevation/elevation.service';
import type { TerminalSupervisor } from '../terminal-supervisor/terminal-supervisor';
import type { TerminalRegistry } from '../terminals/terminal-registry';
import type { HostProfile } from './host-profile';
import { lacksAdapterDetails, nicCandidates, pickTerminalNic, UNREAD_ADAPTERS } from './nic-rules';

const RESTART_LINK_ANSWER_MS = 120_000;
/**
 * Longer than the limit for the answer, so a permission given after the caller has left still
 * finds its adapter guarded.
 */
const RESTART_LINK_CLEANUP_MS = 300_000;

export interface LinkRestartCollaborators {
  registry: Pick<TerminalRegistry, 'list'>;
  profile: HostProfile;
  elevation: Pick<ElevationService, 'run'>;
  signals: Pick<TerminalSignals, 'iniciarReinicioProvocado'>;
  supervisor: Pick<TerminalSupervisor, 'runNow' | 'getSnapshot'>;
}

const refusal = (code: RestartLinkErrorCode, message: string) => errorResult(code, message);

const inProgress = () =>
  refusal('RESTART_IN_PROGRESS', 'Ya se está reiniciando la conexión de este terminal. Espera a que termine.');

/**
 * The guards live in this closure, so callers must share one instance to be kept from restarting
 * the same adapter together.
 */
export function createLinkRestart({ clock, auditLog }: AccessContext, collaborators: LinkRestartCollaborators) {
  const { registry, profile, elevation, signals, supervisor } = collaborators;
  // Covers the terminals that the set of devices misses, such as an inactive one on the same
  // adapter.
  const restartingAdapters = new Set<string>();
  // Lets a repeated request be refused before the registry or the adapters are read.
  const restartingDevices = new Set<string>();

  /** Null when the prompt stays open too long. The restart may still happen then, so its guards stay a while longer. */
  function restartAdapter(interfaceAlias: string, affected: { id: string; ipAddress: string }[]) {
    // Comes before the restart, so the coming drop is already announced when the link goes down.
    // Each call returns the function that ends its announcement.
    const provoked = affected.map(({ ipAddress }) => signals.iniciarReinicioProvocado(ipAddress));
    restartingAdapters.add(interfaceAlias);
    for (const { id } of affected) restartingDevices.add(id);

    let isReleased = false;
    // Planned before the run starts, so the guards end after 5 minutes even if the run never
    // settles.
    const cancelCleanup = clock.after(RESTART_LINK_CLEANUP_MS, release);
    // Once only: a prompt that is answered very late must not drop the guards of a newer restart.
    function release() {
      if (isReleased) return;
      isReleased = true;
      cancelCleanup();
      for (const end of provoked) end();
      restartingAdapters.delete(interfaceAlias);
      for (const { id } of affected) restartingDevices.delete(id);
      // A restart can change addresses and link states, so the next read must not get the profile
      // from before it.
      profile.clearHostProfileCache();
    }

    let cancelLimit: () => void;
    // Resolves with null instead of rejecting, which lets the caller tell a slow prompt from a run
    // that failed. The executor runs at once, so cancelLimit is set before the race begins.
    const limit = new Promise<null>(
      (resolve) => (cancelLimit = clock.after(RESTART_LINK_ANSWER_MS, () => resolve(null))),
    );
    // Tied to the run and not to the race: when the limit wins, the guards stay until the run
    // settles or the cleanup fires. A run that rejects releases them too.
    const restart = elevation.run('restart-nic', { interfaceAlias }).finally(release);
    return Promise.race([restart, limit]).finally(() => cancelLimit());
  }

  return async function restartTerminalLink(deviceId: string): Promise<ResultEnvelope<RestartTerminalLinkResult>> {
    // Checked again by adapter further down, because the adapter is not known yet.
    if (restartingDevices.has(deviceId)) return inProgress();
    const terminals = await registry.list();
    const terminal = terminals.find(({ id }) => id === deviceId);
    if (!terminal) return notFoundResult('Terminal', deviceId);

    // Forced, since a profile up to 30 s old could name an adapter whose cable or address has
    // changed since.
    const adapters = await profile.hostNetworkProfile(true);
    // The adapter that carries the internet would pass for the terminal's own.
    if (lacksAdapterDetails(adapters.nics))
      return refusal('RESTART_TERMINAL_LINK_ERROR', `No se puede reiniciar la conexión: ${UNREAD_ADAPTERS}.`);
    const candidates = nicCandidates(adapters);
    const pick = pickTerminalNic(terminal.ipAddress, candidates);
    if (!pick.ok) return refusal(pick.reason, pick.message);
    const interfaceAlias = pick.alias;
    // From here until restartAdapter adds the alias there is no await, so two requests can't both
    // pass. An await placed between them would break that.
    if (restartingAdapters.has(interfaceAlias)) return inProgress();

    auditLog('TERMINAL_LINK_RESTART_REQUESTED', { deviceId, deviceName: terminal.name, interfaceAlias });
    // The terminal that asked is included even when inactive, so its own id is guarded and its
    // drop announced. The others must be active and lead to the same adapter by the same rule.
    const affected = terminals.filter(({ id, isActive, ipAddress }) => {
      const own = pickTerminalNic(ipAddress, candidates);
      return (isActive || id === deviceId) && own.ok && own.alias === interfaceAlias;
    });
    const result = await restartAdapter(interfaceAlias, affected);
    if (!result)
      return refusal(
        'RESTART_TERMINAL_LINK_ERROR',
        'El reinicio tardó demasiado. Si Windows sigue pidiendo permiso, acéptalo o ciérralo.',
      );

    const { ok, cancelled = false, linkStatus = null, message } = result;
    auditLog('TERMINAL_LINK_RESTART_RESULT', { deviceId, interfaceAlias, ok, cancelled, linkStatus, message });
    // After a successful restart the old snapshot would describe the terminal before it, so a new
    // check runs. Otherwise the last one is enough.
    const snapshot = ok ? await supervisor.runNow() : supervisor.getSnapshot();
    const presence = snapshot.find((entry) => entry.deviceId === deviceId) ?? null;
    // A restart can succeed with linkUp false, for example with the cable out. A missing link
    // status also counts as not up.
    return okResult({ ok, cancelled, linkUp: linkStatus === 'Up', interfaceAlias, presence });
  };
}

export type RestartTerminalLink = ReturnType<typeof createLinkRestart>;
