/*
 * Runs one named change on the simulated network and returns what to tell the user. `off`, `moved`
 * and `full` act on the first terminal, `on` acts on all of them, and `new` and `used` put another
 * terminal on the spare adapter's cable.
 */
import { SPARE_ADAPTER } from '../../devices/adapters';
import type { SimulatedNetwork } from '../../devices/simulated-network';
import { factorySettings, type TerminalState } from '../../devices/terminal/terminal-state';
import type { Verb } from '../verb';

const NOTICED =
  'The sidebar says so within two minutes, or at once after a click on the terminal\'s line and "Revisar ahora".';

async function connectByCable(network: SimulatedNetwork, state: Partial<TerminalState>): Promise<string> {
  // The cable holds one terminal, so the one on it is switched off and unplugged before the next
  // is added. It stays in the network's list, and its name goes into the message.
  const former = network.terminals.find(({ state: { pluggedInto } }) => pluggedInto === SPARE_ADAPTER);
  former?.set({ on: false, pluggedInto: null });
  // Later entries win: `state` overrides the factory settings, and nothing overrides the adapter.
  const added = await network.addTerminal({ ...factorySettings(), ...state, pluggedInto: SPARE_ADAPTER });
  const { username, password } = added.state;
  return `A terminal is on the cable of "${SPARE_ADAPTER}"${former ? ` in place of "${former.state.name}"` : ''}, at ${added.address}. User ${username}, password ${password}.\nSet it up with Configuración → Diagnóstico del Sistema → "Re-ejecutar asistente".`;
}

const CHANGES: Record<string, (network: SimulatedNetwork) => string | Promise<string>> = {
  off({ terminals: [first] }) {
    first!.set({ on: false });
    return `"${first!.state.name}" is off.\n${NOTICED}`;
  },
  async on({ terminals }) {
    // Clearing `full` too makes this the way back from both `off` and `full`.
    for (const terminal of terminals) terminal.set({ on: true, full: false });
    // Until its next heartbeat, a terminal that was off for long would show as not sending its events.
    await Promise.all(terminals.map((terminal) => terminal.sendHeartbeat()));
    return `Every terminal is on and has room.\n${NOTICED}`;
  },
  new: (network) => connectByCable(network, {}),
  // These addresses lie outside the 192.168.1.x network of the gym's router, unlike a terminal set
  // up for it.
  used: (network) => connectByCable(network, { ipAddress: '192.168.10.20', gateway: '192.168.10.1' }),
  moved({ terminals: [first] }) {
    // Flipping the flag is what lets the same verb move it back. The address in the message is
    // read after the change.
    first!.set({ dhcp: !first!.state.dhcp });
    return `"${first!.state.name}" now has the address ${first!.address}. The same verb moves it back.\n${NOTICED}`;
  },
  full({ terminals: [first] }) {
    first!.set({ full: true });
    return `"${first!.state.name}" takes no more persons. "terminal on" ends that.\n"Actualizar" in Configuración → Control de Acceso reads its capacity again.`;
  },
};

export default {
  usage: `<${Object.keys(CHANGES).join(' | ')}>`,
  description: 'Changes the first terminal, or connects a new one by a direct cable.',
  run({ network }, [change = '']) {
    if (!Object.hasOwn(CHANGES, change)) throw new Error(`Say which change: ${this.usage}.`);
    return CHANGES[change]!(network);
  },
} satisfies Verb;
