/*
 * Feeds sample output to the two parsers, so no printer or system tool is needed. Expected
 * statuses are 0 for ready, 1 for printing and 2 for trouble.
 */
import { expect, test } from 'vitest';
import { readLpstat, readWindowsPrinters } from './printers';

test('reads the printers of lpstat', () => {
  const answer = `printer Caja is idle.  enabled since Mon 01 Jun 2026 10:00:00 AM
printer Cocina disabled since Mon 01 Jun 2026 10:00:00 AM -
	Paused
printer Oficina now printing Oficina-12.  enabled since Mon 01 Jun 2026 10:00:00 AM
system default destination: Caja
`;
  // Cocina's line matches neither known phrase, which makes it 2; the indented `Paused` line
  // doesn't begin with `printer` and is skipped.
  expect(readLpstat(answer)).toEqual([
    { name: 'Caja', displayName: 'Caja', isDefault: true, status: 0 },
    { name: 'Cocina', displayName: 'Cocina', isDefault: false, status: 2 },
    { name: 'Oficina', displayName: 'Oficina', isDefault: false, status: 1 },
  ]);
  expect(readLpstat('')).toEqual([]);
});

test('reads the printers of Windows, which writes a single one without a list', () => {
  const printer = { Name: 'POS-80 recepción', Default: true, WorkOffline: false, PrinterStatus: 3 };
  const status = (change: Partial<typeof printer>) =>
    readWindowsPrinters(JSON.stringify({ ...printer, ...change }))[0]?.status;
  expect(readWindowsPrinters(JSON.stringify(printer))).toEqual([
    { name: 'POS-80 recepción', displayName: 'POS-80 recepción', isDefault: true, status: 0 },
  ]);
  // The byte-order mark and the final line break must go before parsing, or JSON would reject the
  // text.
  expect(readWindowsPrinters(`\ufeff${JSON.stringify([printer, printer])}\r\n`)).toHaveLength(2);
  expect(readWindowsPrinters('\r\n')).toEqual([]);
  // 4 is printing and 7 is offline; `WorkOffline` outweighs the idle 3 beside it.
  expect([status({ PrinterStatus: 4 }), status({ PrinterStatus: 7 }), status({ WorkOffline: true })]).toEqual([
    1, 2, 2,
  ]);
});
