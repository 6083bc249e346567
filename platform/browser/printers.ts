/** The printers that the operating system knows. */
import type { SystemPrinterInfo } from '../port';
import { powerShell, runCommand } from './run-command';

const LIMIT_MS = 15_000;
const [READY, PRINTING, TROUBLE] = [0, 1, 2];

interface WindowsPrinter {
  Name: string;
  Default: boolean;
  WorkOffline: boolean;
  PrinterStatus: number;
}

function windowsStatus(printer: WindowsPrinter): number {
  // 1 other trouble, 2 unknown, 3 idle, 4 printing, 5 warming up, 6 stopped, 7 offline
  if (printer.WorkOffline || [1, 6, 7].includes(printer.PrinterStatus)) return TROUBLE;
  return [4, 5].includes(printer.PrinterStatus) ? PRINTING : READY;
}

export function readWindowsPrinters(json: string): SystemPrinterInfo[] {
  // Trimming also takes off a byte-order mark.
  const text = json.trim();
  if (text === '') return [];
  const parsed = JSON.parse(text) as WindowsPrinter | WindowsPrinter[];
  return [parsed].flat().map((printer) => ({
    name: printer.Name,
    displayName: printer.Name,
    isDefault: printer.Default,
    status: windowsStatus(printer),
  }));
}

/** Reads `lpstat -p -d`: "printer Caja is idle. …", "printer Caja now printing …", "printer Caja disabled since …". */
export function readLpstat(text: string): SystemPrinterInfo[] {
  const byDefault = /^system default destination: (.+)$/m.exec(text)?.[1];
  return [...text.matchAll(/^printer (\S+) (is idle|now printing|.*)/gm)].map(([, name = '', state]) => ({
    name,
    displayName: name,
    isDefault: name === byDefault,
    status: state === 'is idle' ? READY : state === 'now printing' ? PRINTING : TROUBLE,
  }));
}

export async function listPrinters(): Promise<SystemPrinterInfo[]> {
  if (process.platform !== 'win32')
    // Without a printing system there are no printers.
    return readLpstat((await runCommand({ file: 'lpstat', args: ['-p', '-d'] }, LIMIT_MS)).output);
  const query =
    'Get-CimInstance Win32_Printer | Select-Object Name, Default, WorkOffline, PrinterStatus | ConvertTo-Json -Compress';
  const { code, output } = await runCommand(powerShell(query), LIMIT_MS);
  if (code !== 0) throw new Error('Windows no dio la lista de impresoras');
  return readWindowsPrinters(output);
}
