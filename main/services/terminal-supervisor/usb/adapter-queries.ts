/**
 * Asks Windows for a network adapter's USB path and driver. Adapter names reach the scripts only through environment
 * variables, so no name can change a script.
 */
import type { TopologySnapshot, UsbHop } from '@main/bridge/types/terminal-status.types';
import type { Host, RunOptions } from '../../../../platform/host/host';
import { isCompleteUsbPath, readHop, textOrNull } from './usb-path';

const USB_PATH_MAX_HOPS = 10;
const USB_PATH_TIMEOUT_MS = 12_000;
const DRIVER_TIMEOUT_MS = 6000;

/** Without it, names arrive in the console's code page and lose their accents. */
const UTF8_OUTPUT = '[Console]::OutputEncoding = [System.Text.Encoding]::UTF8';

/** PowerShell 5.1 passes a parsed JSON array down a pipeline as one object, hence the `foreach`. */
const NIC_PATH_SCRIPT = String.raw`
$ErrorActionPreference = 'SilentlyContinue'
$adapters = @()
if ($env:VEK_NIC_ALIAS) {
  $adapters = @(Get-NetAdapter | Where-Object { $_.Name -eq $env:VEK_NIC_ALIAS })
} elseif ($env:VEK_NIC_PNP) {
  $excluded = @()
  if ($env:VEK_NIC_EXCLUDE) {
    $names = ConvertFrom-Json $env:VEK_NIC_EXCLUDE
    foreach ($name in $names) { $excluded += [string]$name }
  }
  $adapters = @(Get-NetAdapter | Where-Object { $_.PnPDeviceID -like $env:VEK_NIC_PNP -and $excluded -notcontains $_.Name })
}
if ($adapters.Count -ne 1) { exit }
$keys = @('DEVPKEY_Device_Parent', 'DEVPKEY_Device_FriendlyName', 'DEVPKEY_Device_DeviceDesc', 'DEVPKEY_Device_LocationInfo', 'DEVPKEY_Device_ContainerId')
$hops = @()
$id = [string]$adapters[0].PnPDeviceID
while ($id -and $hops.Count -lt ${USB_PATH_MAX_HOPS}) {
  $values = @{}
  foreach ($property in @(Get-PnpDeviceProperty -InstanceId $id -KeyName $keys)) { $values[$property.KeyName] = $property.Data }
  $name = $values['DEVPKEY_Device_FriendlyName']
  if (-not $name) { $name = $values['DEVPKEY_Device_DeviceDesc'] }
  $hops += @{ id = $id; name = $name; location = $values['DEVPKEY_Device_LocationInfo']; containerId = [string]$values['DEVPKEY_Device_ContainerId'] }
  if ($id -like 'PCI\*') { break }
  $id = [string]$values['DEVPKEY_Device_Parent']
}
@{ nic = $adapters[0].Name; hops = $hops } | ConvertTo-Json -Compress -Depth 4
`;

const NIC_DRIVER_SCRIPT = `
$ErrorActionPreference = 'SilentlyContinue'
Get-NetAdapter | Where-Object { $_.Name -eq $env:VEK_NIC_ALIAS } | Select-Object -First 1 -Property @('DriverVersion', 'DriverDate') | ConvertTo-Json -Compress
`;

type ScriptHost = Pick<Host, 'os' | 'run'>;

/** The JSON object that the script prints; an empty one off Windows and after any failure. */
async function queryPowerShell(
  host: ScriptHost,
  script: string,
  options: RunOptions,
): Promise<Record<string, unknown>> {
  if (host.os !== 'win32') return {};
  const args = ['-NoProfile', '-NonInteractive', '-Command', UTF8_OUTPUT + script];
  const { stdout } = await host.run('powershell.exe', args, options);
  try {
    // Trimming also removes a byte-order mark.
    return JSON.parse(stdout.trim()) ?? {};
  } catch {
    return {};
  }
}

export type UsbPathTarget = { nicAlias: string } | { modeloAdaptador: string; excluir?: readonly string[] };

export type UsbPathReading = { estado: 'ok'; nicAlias: string; hops: UsbHop[] } | { estado: 'sin-datos' };

function variablesFor(target: UsbPathTarget): Record<string, string> | null {
  if ('nicAlias' in target) return { VEK_NIC_ALIAS: target.nicAlias };
  const [, vendor, product] = /^([\dA-F]{4}):([\dA-F]{4})$/i.exec(target.modeloAdaptador) ?? [];
  if (!vendor) return null;
  const env: Record<string, string> = { VEK_NIC_PNP: `USB\\VID_${vendor}&PID_${product}*` };
  if (target.excluir?.length) env.VEK_NIC_EXCLUDE = JSON.stringify(target.excluir);
  return env;
}

/** "sin-datos" unless exactly one adapter matches and its path is complete. */
export async function readUsbPath(host: ScriptHost, target: UsbPathTarget): Promise<UsbPathReading> {
  const env = variablesFor(target);
  const answer = env ? await queryPowerShell(host, NIC_PATH_SCRIPT, { timeoutMs: USB_PATH_TIMEOUT_MS, env }) : {};
  // PowerShell may print a list of one as that one object.
  const hops = [answer.hops].flat().flatMap((item) => readHop(item) ?? []);
  if (typeof answer.nic !== 'string' || !isCompleteUsbPath(hops)) return { estado: 'sin-datos' };
  return { estado: 'ok', nicAlias: answer.nic, hops };
}

export async function readDriver(
  host: ScriptHost,
  nicAlias: string,
): Promise<Pick<TopologySnapshot, 'driverVersion' | 'driverDate'>> {
  const env = { VEK_NIC_ALIAS: nicAlias };
  const answer = await queryPowerShell(host, NIC_DRIVER_SCRIPT, { timeoutMs: DRIVER_TIMEOUT_MS, env });
  return { driverVersion: textOrNull(answer.DriverVersion), driverDate: textOrNull(answer.DriverDate) };
}
