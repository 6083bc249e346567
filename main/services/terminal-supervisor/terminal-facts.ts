/** What the health snapshot needs to know about the terminals. */
import { PASSWORD_REFUSED } from '@/common/rules/access/password-refused';
import type { TerminalPresence } from '@main/bridge/types/terminal-status.types';
import type { EventServer } from '../door/event-server';
import type { TerminalFacts, TerminalState } from '../health/device-checks';
import { flappingLabel, presenceLabel } from './presence-rules';
import type { SupervisorCollaborators } from './supervisor-collaborators';
import type { TerminalSupervisor } from './terminal-supervisor';

/**
 * A refused password takes the place of the label for the state, because such a terminal is ABSENT
 * and that label would hide the real cause. Flapping without evidence gets an empty remedy.
 */
const stateOf = ({ state, credentialsRefused, flapping, flapEvidence }: TerminalPresence): TerminalState => ({
  isOnline: state === 'ONLINE',
  ...(credentialsRefused ? PASSWORD_REFUSED : presenceLabel(state)),
  flapping: flapping ? { remedy: flapEvidence ? flappingLabel(flapEvidence).remedy : '' } : null,
});

/**
 * The two counts may differ: an active terminal that hasn't been probed yet is in the registry's
 * list but not in the snapshot, so `supervised` can be shorter than `activeTerminals`.
 */
export async function readTerminalFacts(
  registry: Pick<SupervisorCollaborators['registry'], 'list'>,
  eventServer: Pick<EventServer, 'getStatus'>,
  supervisor: Pick<TerminalSupervisor, 'getSnapshot'>,
): Promise<TerminalFacts> {
  return {
    activeTerminals: (await registry.list({ onlyActive: true })).length,
    eventServer: eventServer.getStatus(),
    supervised: supervisor.getSnapshot().map(stateOf),
  };
}
