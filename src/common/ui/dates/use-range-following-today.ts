/** The period of a report that starts on a moving default: it follows today until the user picks another one. */
import { useState } from 'react';
import type { DateRangePresetKey } from './date-range-presets';

export interface ChosenRange {
  from: Date;
  to: Date;
}

/** What the range picker reports. */
export interface DateRangeChange {
  range: ChosenRange;
  /** The range came from "Limpiar". */
  limpiado: boolean;
  /** The preset it came from, when nothing was changed after choosing it. */
  preset?: DateRangePresetKey;
}

export const sigueAHoy = (change: DateRangeChange, preset: DateRangePresetKey): boolean =>
  change.limpiado || change.preset === preset;

export function useRangoQueSigueAHoy(byDefault: ChosenRange, preset: DateRangePresetKey) {
  const [chosen, setChosen] = useState<ChosenRange | null>(null);
  return {
    rango: chosen ?? byDefault,
    alCambiar: (change: DateRangeChange) =>
      setChosen(sigueAHoy(change, preset) ? null : { from: change.range.from, to: change.range.to }),
  };
}
