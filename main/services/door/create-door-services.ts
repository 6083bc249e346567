/** Connects the door's parts, from the listener to the access log. */
import type { AccessContext } from '../access/access-context';
import type { IsapiClients } from '../isapi/isapi-client';
import type { TerminalRegistry } from '../terminals/terminal-registry';
import { createAccessEventProcessor, type DoorMemberAccess } from './access-event-processor';
import { createAccessLog } from './access-log';
import { createDoorCommands } from './door-commands';
import { createEventConsumer } from './event-consumer';
import { createEventServer, eventServerService } from './event-server';
import { createOperatorOpenings } from './operator-openings';
import type { TerminalSignals } from './terminal-signals';

interface Collaborators {
  registry: Pick<TerminalRegistry, 'list' | 'getById' | 'findActiveByIp'>;
  clients: IsapiClients;
  memberAccess: DoorMemberAccess;
  signals: Pick<TerminalSignals, 'registrar'>;
}

/**
 * Control runs from the event server through the consumer to the processor, which is handed the
 * doors and the access log, so the parts are built in the opposite order.
 */
export function createDoorServices(context: AccessContext, collaborators: Collaborators) {
  const { registry, clients, memberAccess, signals } = collaborators;
  const doors = createDoorCommands(context, clients);
  // One log serves both the processor and the operators' openings. Its duplicate check takes turns
  // through a queue that belongs to the instance, so with a second log two writers could both find
  // no recent entry and both insert.
  const accessLog = createAccessLog(context, registry);
  const processor = createAccessEventProcessor(context, { registry, memberAccess, doors, accessLog });
  const eventServer = createEventServer(context, createEventConsumer(context, { registry, signals, processor }));
  return {
    eventServer,
    backgroundService: eventServerService(context, eventServer),
    openings: createOperatorOpenings(context, { registry, doors, accessLog }),
  };
}

export type DoorServices = ReturnType<typeof createDoorServices>;
