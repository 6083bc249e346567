/** PowerShell, asked about the adapters: those that are up, and what Windows keeps for those that are down. */
import { prefixToMask } from '@/common/text/ipv4';
import { gatewayOf } from '../adapters';
import type { Program } from '../simulated-network';

export default {
  matches: ({ file, args }) => file === 'powershell.exe' && args.at(-1)!.includes('Get-NetIPConfiguration'),
  run(_call, network) {
    // A null exit code with timedOut set stands for a PowerShell that was stopped before it
    // answered.
    if (network.switches.adapterQueryFails) return { code: null, timedOut: true };
    // Adapters that are down are listed here too, with a null gateway.
    const Live = network.adapters.map((adapter) => ({
      Alias: adapter.alias,
      Description: adapter.description,
      Dhcp: adapter.dhcp ? 'Enabled' : 'Disabled',
      Gateway: network.isUp(adapter) ? gatewayOf(adapter) : null,
    }));
    // Here DHCP is "1" or "0", unlike the words in Live. Just the first stored address is told,
    // its prefix as a mask: 24 gives 255.255.255.0. With nothing stored, both are empty strings.
    const Down = network.adapters
      .filter((adapter) => !network.isUp(adapter))
      .map(({ alias, description, dhcp, addresses: [stored] }) => ({
        Alias: alias,
        Description: description,
        Status: 'Disconnected',
        Dhcp: dhcp ? '1' : '0',
        Ip: stored?.ip ?? '',
        Mask: stored ? prefixToMask(stored.prefixLength) : '',
      }));
    return { stdout: `${JSON.stringify({ Live, Down })}\r\n` };
  },
} satisfies Program;
