/** What a failed print means for the person at the counter, and whether trying again can help. */

const RETRY_HINT = 'Si no imprime, apaga y prende la impresora y reintenta.';
const NO_PAPER = `Sin papel. Coloca papel y reintenta. ${RETRY_HINT}`;

/** Someone has to go to the printer first. */
const NEEDS_HANDS = /PaperOut|DoorOpen|PaperJam/i;

type Message = string | ((detail: string) => string);

/** By the script's kind of failure; the first detail that matches counts, and the last entry matches all. */
const MESSAGES: Record<string, readonly [detail: RegExp, message: Message][]> = {
  OFFLINE: [[/^/, 'La impresora está desconectada (offline). Revisa el cable y que esté encendida y lista.']],
  PRINTER_ERROR: [
    [/PaperOut/i, NO_PAPER],
    [/DoorOpen/i, `La tapa de la impresora está abierta. Ciérrala bien y reintenta. ${RETRY_HINT}`],
    [/PaperJam/i, `Papel atascado. Revisa el rollo y reintenta. ${RETRY_HINT}`],
    [/^/, (detail) => `La impresora está en estado de error (${detail}). Revisa tapa y papel. ${RETRY_HINT}`],
  ],
  SEND: [
    [
      /^/,
      "La impresora rechazó el trabajo al enviarlo. Revisa el driver (usa 'Generic / Text Only' o el del fabricante) y los permisos.",
    ],
  ],
  JOB: [
    [/PaperOut/i, NO_PAPER],
    [/Offline/i, 'La impresora está offline. Revisa el cable/encendido.'],
    [
      /^/,
      (detail) => `La impresora reportó un error procesando el ticket (${detail}). Revisa tapa y papel. ${RETRY_HINT}`,
    ],
  ],
  STUCK: [
    [
      /^/,
      `El ticket quedó atascado y no se completó. Verifica que la impresora esté lista (tapa cerrada, con papel). ${RETRY_HINT}`,
    ],
  ],
  EXCEPTION: [[/^/, (detail) => `Error al imprimir: ${detail}`]],
};

export class PrintError extends Error {
  override readonly name = 'PrintError';
  /** Another attempt may succeed. */
  readonly recoverable: boolean;

  constructor(message: string, recoverable: boolean) {
    super(message);
    this.recoverable = recoverable;
  }
}

/** Reads what the print script wrote. Null when it says that the ticket was printed. */
export function printFailureOf(output: string): PrintError | null {
  if (output.includes('PRINT_OK:')) return null;
  const line = output.split(/\r?\n/).find((one) => one.includes('PRINT_ERR:'));
  if (line === undefined) {
    return new PrintError(`No se pudo confirmar la impresión. Verifica la impresora.\n${output}`.trim(), true);
  }
  const [, kind = '', rest = ''] = /PRINT_ERR:([A-Z_]+):(.*)/.exec(line) ?? [];
  const detail = rest.trim();
  const message = MESSAGES[kind]?.find(([matches]) => matches.test(detail))?.[1];
  const text = typeof message === 'function' ? message(detail) : message;
  return new PrintError(
    text ?? `No se pudo imprimir el ticket. ${detail || output.trim()}`,
    kind !== 'OFFLINE' && kind !== 'PRINTER_ERROR' && !NEEDS_HANDS.test(detail),
  );
}
