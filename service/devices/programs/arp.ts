/** The table of the hardware addresses that this computer has learned. */
import type { Program } from '../simulated-network';

export default {
  matches: ({ file }) => file === 'arp.exe' || file === 'arp',
  run(_call, network) {
    const lines = network.takeNeighbours().map((ip) => `  ${ip.padEnd(22)}02-00-00-00-02-01     dinámico`);
    return {
      stdout: `\r\nInterfaz: 192.168.1.10 --- 0x4\r\n  Dirección de Internet          Dirección física      Tipo\r\n${lines.join('\r\n')}\r\n`,
    };
  },
} satisfies Program;
