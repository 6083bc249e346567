/** One simulated terminal and a client for it. At the gym it is 09:30 on 15 June 2026. */
import type { TerminalState } from '../../../../service/devices/terminal/terminal-state';
import { createTerminalContext } from '../../terminals/testing/terminal-context';
import type { ClientOptions, IsapiPerson } from '../isapi-client';

export async function openTerminal(state: Partial<TerminalState> = {}, options?: ClientOptions) {
  const test = await createTerminalContext({ now: '2026-06-15T15:30:00Z' });
  const terminal = await test.addTerminal({}, state);
  return {
    ...test,
    terminal,
    client: await test.clients.clientFor(terminal.device, options),
    /** The terminal gives these bodies to the next requests of that call, in order. */
    answer(match: string, ...bodies: (object | string)[]) {
      for (const body of bodies) terminal.next({ match, answer: { status: 200, body } });
    },
  };
}

export const person = (employeeNo: string, name = 'Ana Nunez'): IsapiPerson => ({
  employeeNo,
  name,
  userType: 'normal',
  Valid: { enable: true, beginTime: '2026-06-01T00:00:00', endTime: '2026-06-30T23:59:59' },
  doorRight: '1',
  RightPlan: [{ doorNo: 1, planTemplateNo: '1' }],
});
