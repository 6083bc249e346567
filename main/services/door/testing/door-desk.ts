/** The door's services on a simulated network, asked as a window asks them. Only the member sync is made up. */
import { expect, onTestFinished, vi } from 'vitest';
import { registerDoorHandlers } from '@main/api/access-control/register-door-handlers';
import type { SqlRow } from '@main/bridge/types/db.types';
import { createWindowRequests } from '@main/shell/testing/window-requests';
import { createTerminalContext } from '../../terminals/testing/terminal-context';
import type { DoorMemberAccess } from '../access-event-processor';
import { createDoorServices } from '../create-door-services';
import { createTerminalSignals } from '../terminal-signals';

/** 23:30 of 9 March at the gym, when it is the 10th in UTC. */
export const NOW = '2026-03-10T05:30:00.000Z';
/**
 * Stored as `device_employee_no` in the member row and sent as `employeeNoString` in each posted
 * event. The two must stay equal for an event to lead to Ana's row.
 */
export const ANA = '1001';

/**
 * Must be called from inside a running test, because `onTestFinished` registers the stop of the
 * event server with the current test. The handlers are registered and the server is listening
 * before this resolves, so a test can ask or post straight away.
 */
export async function openDoorDesk() {
  const test = await createTerminalContext({ now: NOW });
  const { context, memory, registry, clients, network, audit } = test;
  // The defaults know no staff and no holder. The same object is returned, so a test can give a
  // `vi.fn` another answer or check its calls after the desk is open.
  const memberAccess = {
    resolveStaffAccess: vi.fn<DoorMemberAccess['resolveStaffAccess']>(async () => null),
    queueStaffAccessRenewal: vi.fn(async () => {}),
    repararCredencialAhora: vi.fn(async () => {}),
    holderAt: vi.fn<DoorMemberAccess['holderAt']>(async () => undefined),
    lastMemberAt: async () => undefined,
  };
  // Created here rather than inside the services, so that the test holds the very instance the
  // door uses.
  const signals = createTerminalSignals(context, { registry });
  const door = createDoorServices(context, { registry, clients, memberAccess, signals });
  const { requests, ask } = createWindowRequests();
  registerDoorHandlers(requests, context, door);
  await door.eventServer.start();
  onTestFinished(() => door.eventServer.stop());

  /** The member "m1", of the user "u1". */
  const putAna = (changes: SqlRow = {}) =>
    memory.put('members', {
      id: 'm1',
      user_id: 'u1',
      member_number: 'QRO-1',
      device_employee_no: ANA,
      membership_status: 'ACTIVE',
      membership_expiration_date: '2026-04-09',
      ...changes,
    });
  // The name lives in `USERS` and the membership in `members`; `user_id` 'u1' joins the two rows.
  memory.put('USERS', { id: 'u1', name: 'Ana', last_name: 'Soto' });
  putAna();

  const audited = (action: RegExp) => audit.filter((entry) => action.test(entry.action));
  const events = () => test.pushed('access-control:member-accessed').map(({ event }) => event);

  return {
    ...test,
    ask,
    putAna,
    memberAccess,
    signals,
    audited,
    doorResults: () => test.pushed('access-control:door-command-result'),
    entries: () => context.replica.getAll('SELECT * FROM "GYM_ACCESS_LOGS" ORDER BY datetime(entry_time)'),
    /** Posts Ana's finger from that address. Resolves to the event once the log has dealt with it. */
    async post(
      from: string,
      { minor = 38, ...fields }: { minor?: number; ipAddress?: string; dateTime?: string } = {},
    ) {
      // Counts each outcome that the log can end with, a failure included, so that `post` doesn't
      // wait in vain when nothing was recorded.
      const logged = () => audited(/^ACCESS_EVENT_LOG_(RECORDED|SKIPPED|DUPLICATE_SKIPPED|FAILED)/).length;
      // Both counts are taken before the event is sent. With two events already pushed,
      // `eventsBefore` is 2 and this post's event is `events()[2]`, so posts have to be awaited
      // one after the other.
      const [eventsBefore, loggedBefore] = [events().length, logged()];
      const AccessControllerEvent = { majorEventType: 5, subEventType: minor, employeeNoString: ANA };
      // `fields` comes after `ipAddress`, so a test can let the body claim another address than
      // the one it is sent from.
      await network.postFrom(from, { ipAddress: from, ...fields, AccessControllerEvent });
      return vi.waitFor(
        () => {
          const event = events()[eventsBefore];
          expect(event).toBeDefined();
          // Only a granted event has to wait for the audit entry of the log; a refused one is
          // returned as soon as it has been pushed.
          if (event!.accessGranted) expect(logged()).toBeGreaterThan(loggedBefore);
          return event!;
        },
        { interval: 5, timeout: 10_000 },
      );
    },
  };
}
