/** What Node doesn't know about the adapters and Windows does: gateways, DHCP, and the adapters that are down. */
import { isValidIpv4 } from '@/common/text/ipv4';
import type { DisconnectedNic } from '@main/bridge/types/terminal-network.types';
import type { Host } from '../../../platform/host/host';
import { isVirtualAdapter } from './nic-rules';

const NIC_QUERY_TIMEOUT_MS = 4000;

/** One line without double quotes, so that the command line's own quoting changes nothing in it. */
const ADAPTER_QUERY = String.raw`
  $ErrorActionPreference = 'SilentlyContinue';
  [Console]::OutputEncoding = [Text.Encoding]::UTF8;
  $live = @(Get-NetIPConfiguration | ForEach-Object { [pscustomobject]@{
    Alias = $_.InterfaceAlias;
    Description = [string]$_.InterfaceDescription;
    Dhcp = [string]($_.NetIPv4Interface | Select-Object -First 1).Dhcp;
    Gateway = ($_.IPv4DefaultGateway | Select-Object -First 1).NextHop
  } });
  $down = @(Get-NetAdapter | Where-Object { $_.Status -ne 'Up' } | ForEach-Object {
    $stored = Get-ItemProperty -LiteralPath
      ('HKLM:\SYSTEM\CurrentControlSet\Services\Tcpip\Parameters\Interfaces\' + $_.InterfaceGuid);
    [pscustomobject]@{
      Alias = $_.Name;
      Description = [string]$_.InterfaceDescription;
      Status = [string]$_.Status;
      Dhcp = [string]$stored.EnableDHCP;
      Ip = [string]($stored.IPAddress | Where-Object { $_ -and $_ -ne '0.0.0.0' } | Select-Object -First 1);
      Mask = [string]($stored.SubnetMask | Where-Object { $_ -and $_ -ne '0.0.0.0' } | Select-Object -First 1)
    }
  });
  @{ Live = $live; Down = $down } | ConvertTo-Json -Compress -Depth 4
`
  .trim()
  .replaceAll(/\s+/g, ' ');

export interface NicExtras {
  /** By adapter alias. */
  extras: Map<string, { gateway: string | null; dhcpEnabled: boolean | null; description: string }>;
  disconnected: Omit<DisconnectedNic, 'hadGateway'>[];
}

type Entry = Record<string, unknown> & { Alias: string };

/** PowerShell prints a list of one as the item itself. */
const entriesOf = (list: unknown): Entry[] =>
  [list].flat().filter((entry): entry is Entry => typeof (entry as Entry | null)?.Alias === 'string');

const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '');
const addressOf = (value: unknown) => (isValidIpv4(value) ? textOf(value) : null);
const switchOf = (value: unknown, on: RegExp) => (textOf(value) === '' ? null : on.test(textOf(value)));

export function parseNicExtras(output: string): NicExtras {
  let answer: { Live?: unknown; Down?: unknown } | null;
  try {
    answer = JSON.parse(output.trim());
  } catch {
    answer = null;
  }
  return {
    extras: new Map(
      entriesOf(answer?.Live).map(({ Alias, Gateway, Dhcp, Description }) => [
        Alias,
        { gateway: addressOf(Gateway), dhcpEnabled: switchOf(Dhcp, /enabled/i), description: textOf(Description) },
      ]),
    ),
    disconnected: entriesOf(answer?.Down).map(({ Alias, Ip, Mask, Dhcp, Description, Status }) => ({
      interfaceAlias: Alias,
      ipAddress: addressOf(Ip),
      subnetMask: addressOf(Mask),
      dhcpEnabled: switchOf(Dhcp, /^1$/),
      isVirtual: isVirtualAdapter(Alias, textOf(Description)),
      status: textOf(Status) || 'Disconnected',
    })),
  };
}

/** Empty off Windows, and when the query fails. */
export async function readWindowsNicExtras(host: Host): Promise<NicExtras> {
  if (host.os !== 'win32') return parseNicExtras('');
  const args = ['-NoProfile', '-NonInteractive', '-Command', ADAPTER_QUERY];
  const { stdout } = await host.run('powershell.exe', args, { timeoutMs: NIC_QUERY_TIMEOUT_MS });
  return parseNicExtras(stdout);
}
