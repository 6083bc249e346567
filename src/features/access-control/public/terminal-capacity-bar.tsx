/** How full one terminal is, as last read by the main process. */
import { formatDayTime, parseDateTime } from '@/common/days/date-texts';
import { mergeClassNames } from '@/common/ui/class-names';
import { Explained } from '@/common/ui/overlays/explained';
import { type CapacityFigures, capacityTone, shareText } from '../devices/capacity-tone';

/**
 * Keyed by the `tono` that `capacityTone` returns, so a new tone there needs an entry here. `text`
 * colours both the figure and the warning below the bar; a null `warning` leaves that line out.
 */
const LOOKS = {
  'sin-leer': { text: 'text-secondary', bar: 'bg-line-strong', warning: null },
  ok: { text: '', bar: 'bg-success', warning: null },
  'casi-lleno': { text: 'text-warning', bar: 'bg-warning', warning: 'Casi lleno' },
  lleno: { text: 'text-danger', bar: 'bg-danger', warning: 'Lleno' },
};

interface TerminalCapacityBarProps {
  device: CapacityFigures;
  diasDeRetencion: number;
}

export function TerminalCapacityBar({ device, diasDeRetencion }: TerminalCapacityBarProps) {
  // The tone, the width of the bar and both texts come from this one call, so they can't disagree.
  // The retention days are used for nothing else here.
  const { tono, porcentaje, etiqueta, explicacion } = capacityTone(device, diasDeRetencion);
  const { text, bar, warning } = LOOKS[tono];
  const { currentFingerprints, maxFingerprints } = device;
  // Without a reading time that can be parsed, the explanation stands alone, with no "Leída el"
  // sentence.
  const readAt = parseDateTime(device.capacityCheckedAt);
  // Until the terminal has been read, the label stands without the word "personas". The
  // fingerprint line needs both figures to be numbers; a count of 0 is one, so an empty terminal
  // still shows it. The bar is hidden from screen readers, as the label already gives the figure.
  return (
    <Explained
      text={readAt ? `${explicacion} Leída el ${formatDayTime(readAt)}.` : explicacion}
      className="flex min-w-36 flex-col gap-1 text-sm whitespace-nowrap tabular-nums"
    >
      <span className={text}>
        {etiqueta}
        {tono !== 'sin-leer' && <span className="text-secondary"> personas</span>}
      </span>
      <span aria-hidden className="h-1 overflow-hidden rounded-full bg-recessed dark:bg-line-strong">
        <span className={mergeClassNames('block h-full rounded-full', bar)} style={{ width: `${porcentaje}%` }} />
      </span>
      {typeof currentFingerprints === 'number' && typeof maxFingerprints === 'number' && (
        <span className="text-xs text-secondary">Huellas: {shareText(currentFingerprints, maxFingerprints)}</span>
      )}
      {warning && <span className={mergeClassNames('text-xs font-medium', text)}>{warning}</span>}
    </Explained>
  );
}
