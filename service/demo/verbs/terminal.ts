import { SPARE_ADAPTER } from '../../devices/adapters';
import type { SimulatedNetwork } from '../../devices/simulated-network';
import { factorySettings } from '../../devices/terminal/terminal-state';
import type { Verb } from '../verb';

const CHANGES: Record<string, (network: SimulatedNetwork) => string | Promise<string>> = {
  off({ terminals: [first] }) {
    first!.set({ on: false });
    return `"${first!.state.name}" is off.`;
  },
  on({ terminals }) {
    for (const terminal of terminals) terminal.set({ on: true, full: false });
    return 'Every terminal is on and has room.';
  },
  async new(network) {
    if (network.terminals.some(({ state }) => state.pluggedInto === SPARE_ADAPTER))
      throw new Error(`There is already a terminal on "${SPARE_ADAPTER}".`);
    const { address, state } = await network.addTerminal({ ...factorySettings(), pluggedInto: SPARE_ADAPTER });
    return `A new terminal is on the cable of "${SPARE_ADAPTER}", at ${address}. User ${state.username}, password ${state.password}.`;
  },
  moved({ terminals: [first] }) {
    first!.set({ dhcp: !first!.state.dhcp });
    return `"${first!.state.name}" now has the address ${first!.address}. The same verb moves it back.`;
  },
  full({ terminals: [first] }) {
    first!.set({ full: true });
    return `"${first!.state.name}" takes no more persons. "terminal on" ends that.`;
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
