/** The period of a report: quick presets and any range of days. */
import { addYears, differenceInCalendarMonths, endOfYear, format, startOfYear } from 'date-fns';
import { es } from 'date-fns/locale/es';
import { CalendarRange, X } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useTodayDateString } from '@/common/clock/use-today';
import { parseDay } from '@/common/days/calendar-days';
import { mergeClassNames } from '../class-names';
import { Button } from '../controls/button';
import { CancelButton } from '../controls/cancel-button';
import { Calendar } from '../fields/calendar';
import { Popover, PopoverContent, PopoverTrigger } from '../overlays/popover';
import { DATE_RANGE_PRESETS, rangoDelPreset, type DateRangePresetKey } from './date-range-presets';
import type { ChosenRange, DateRangeChange } from './use-range-following-today';

/**
 * A range may be half chosen: after the first click there is a `from` and no `to`.
 */
interface PartRange {
  from?: Date | undefined;
  to?: Date | undefined;
}

/** The range being chosen; while there is none, the panel shows the applied one. */
interface Draft extends PartRange {
  /**
   * Set by "Limpiar" and reported as `limpiado`. A click on a day makes a new draft without it and
   * without `preset`, so neither outlives a change by hand.
   */
  cleared?: boolean;
  preset?: DateRangePresetKey;
}

export interface DateRangePickerProps {
  /**
   * In spite of the name, read on every render: the two dates are the applied period, and the
   * button shows a new one only once the caller passes it back here.
   */
  initialDateFrom?: Date | undefined;
  initialDateTo?: Date | undefined;
  /**
   * Gets only ranges with both ends.
   */
  onUpdate: (change: DateRangeChange) => void;
  showPresets?: boolean;
  /** Without them a preset and "Limpiar" apply at once. */
  showActionButtons?: boolean;
  /** What "Limpiar" goes back to; this month when not given. */
  clearRange?: ChosenRange | (() => ChosenRange);
  className?: string;
}

const written = (date: Date) => format(date, 'LLL dd, y', { locale: es });

/** The calendar's own 130 years, in two lists, make opening and closing the panel miss frames. */
const YEARS_BACK = 15;
/**
 * Both limits are widened to whole years: with a today in 2026 the calendar runs from January 2011
 * to December 2031.
 */
const YEARS_AHEAD = 5;

/**
 * Goes by the start first, so an end without a start still asks for the start.
 */
function statusOf({ from, to }: PartRange) {
  if (!from) return 'Selecciona la fecha inicial';
  return to ? 'Rango seleccionado' : 'Selecciona la fecha final';
}

/**
 * Choices go into a draft, and the applied period stays the caller's. With action buttons only
 * "Aplicar" reports the draft; without them presets and "Limpiar" report it themselves.
 */
export function DateRangePicker({
  initialDateFrom,
  initialDateTo,
  onUpdate,
  showPresets = true,
  showActionButtons = true,
  clearRange,
  className,
}: DateRangePickerProps) {
  const today = useTodayDateString();
  const applied: PartRange = { from: initialDateFrom, to: initialDateTo };
  const [open, setOpen] = useState(false);
  // Null means that nothing has been chosen since the panel opened, which `apply` tells apart from
  // a draft equal to the applied range.
  const [draft, setDraft] = useState<Draft | null>(null);
  /** The first of the two months in sight. */
  const [month, setMonth] = useState(applied.from ?? parseDay(today));
  const range = draft ?? applied;

  // Turns the preset's day strings into dates. Both ends belong to the range: "7d" on 2026-12-26
  // is 20 to 26 December.
  const ofPreset = (preset: DateRangePresetKey): ChosenRange => {
    const { desde, hasta } = rangoDelPreset(preset, today);
    return { from: parseDay(desde), to: parseDay(hasta) };
  };
  // Does nothing while an end is missing. The `preset` property is left out altogether when there
  // is none, instead of being passed as undefined.
  const report = ({ from, to, cleared = false, preset }: Draft) =>
    from && to && onUpdate({ range: { from, to }, limpiado: cleared, ...(preset && { preset }) });

  const bringIntoSight = (from: Date) => {
    // Two months are in sight, `month` and the next. With March in front, a range that starts in
    // March (0) or April (1) leaves the view alone, while February (-1) or May (2) moves it.
    const ahead = differenceInCalendarMonths(from, month);
    if (ahead !== 0 && ahead !== 1) setMonth(from);
  };

  // Not drawn again while the panel closes: the report's new period is rendered in that same frame.
  const calendar = useMemo(() => {
    // The calendar's own proposal for the range is ignored and the clicked day decides. With a
    // start and no end, the same or a later day closes the range; otherwise the click begins a new
    // one. So 10 then 15 gives 10 to 15, and 10 then 5 starts again at 5. The memo compares the
    // dates by identity, so a caller that passes new Date objects on each render has the calendar
    // drawn each time.
    const [from, to] = [range.from, range.to];
    return (
      <Calendar
        mode="range"
        numberOfMonths={2}
        startMonth={startOfYear(addYears(parseDay(today), -YEARS_BACK))}
        endMonth={endOfYear(addYears(parseDay(today), YEARS_AHEAD))}
        month={month}
        onMonthChange={setMonth}
        selected={from && { from, to }}
        onSelect={(_, day) => setDraft(from && !to && day >= from ? { from, to: day } : { from: day })}
      />
    );
  }, [month, range.from, range.to, today]);

  const pickPreset = (preset: DateRangePresetKey) => {
    // Kept in a constant because `draft` doesn't change until the next render, and `report` below
    // needs the new range now.
    const next = { ...ofPreset(preset), preset };
    setDraft(next);
    bringIntoSight(next.from);
    // With action buttons the preset is only a proposal, and the panel stays open for "Aplicar".
    if (showActionButtons) return;
    report(next);
    setOpen(false);
  };
  const clear = () => {
    // A function is called at the click, so it can give a range that depends on the moment.
    // Without `clearRange` the "mes" preset is used, from the first of the month to today.
    const target = typeof clearRange === 'function' ? clearRange() : (clearRange ?? ofPreset('mes'));
    const next = { ...target, cleared: true };
    setDraft(next);
    bringIntoSight(next.from);
    // Unlike a preset, this leaves the panel open even when it reports at once.
    if (!showActionButtons) report(next);
  };
  const apply = () => {
    // With nothing chosen there is no draft, so an untouched panel closes without reporting.
    if (draft) report(draft);
    setOpen(false);
  };

  // Needs both ends; with a start alone the button shows that date without the accent.
  const isSet = Boolean(applied.from && applied.to);
  return (
    <Popover
      open={open}
      onOpenChange={(next) => {
        // Each opening starts from the applied range and its month. The panel's own buttons call
        // `setOpen` directly, so the draft stays while the panel closes and is dropped at the next
        // opening; clearing it there would change the calendar's dates during the closing.
        setDraft(null);
        setMonth(applied.from ?? parseDay(today));
        setOpen(next);
      }}
    >
      <PopoverTrigger
        render={
          <Button
            variant="neutral"
            outline
            icon={<CalendarRange aria-hidden className={isSet ? 'text-accent-tone' : undefined} />}
            className={mergeClassNames(
              'justify-start font-normal tabular-nums',
              isSet && 'border-accent-tone/60',
              !applied.from && 'text-placeholder',
              className,
            )}
          />
        }
      >
        {applied.from
          ? [applied.from, applied.to].flatMap((date) => (date ? [written(date)] : [])).join(' - ')
          : 'Selecciona un rango'}
      </PopoverTrigger>
      <PopoverContent aria-label="Periodo" className="flex overflow-y-auto p-0">
        {showPresets && (
          <div className="flex w-40 flex-col gap-0.5 border-r border-line p-3">
            <p className="px-2 pb-1 text-xs font-medium text-secondary">Accesos Rápidos</p>
            {DATE_RANGE_PRESETS.map(({ key, label }) => (
              <button
                key={key}
                type="button"
                aria-pressed={draft?.preset === key}
                onClick={() => pickPreset(key)}
                className="h-8 rounded-control px-2 text-left hover:bg-hovered aria-pressed:bg-accent-soft aria-pressed:text-accent-tone"
              >
                {label}
              </button>
            ))}
          </div>
        )}
        <div className="flex flex-col">
          <div className="flex items-center justify-between gap-3 px-4 pt-3">
            <p aria-live="polite" className="text-sm text-secondary">
              {statusOf(range)}
            </p>
            <Button
              variant="neutral"
              text
              size="small"
              title="Limpiar selección"
              icon={<X aria-hidden />}
              onClick={clear}
            >
              Limpiar
            </Button>
          </div>
          <div className="p-4 pt-2">{calendar}</div>
          {showActionButtons && (
            <div className="flex justify-end gap-2 border-t border-line px-4 py-3">
              <CancelButton onClick={() => setOpen(false)} />
              <Button
                disabledReason={(!range.from || !range.to) && 'Elige la fecha inicial y la final'}
                onClick={apply}
              >
                Aplicar
              </Button>
            </div>
          )}
        </div>
      </PopoverContent>
    </Popover>
  );
}
