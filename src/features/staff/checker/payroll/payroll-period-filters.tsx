/** Chooses the pay period and narrows the table to some employees. */
import { RotateCw, Search } from 'lucide-react';
import { useState } from 'react';
import { formatDayLocale } from '@/common/days/date-texts';
import { hasShortYear } from '@/common/days/short-years';
import type { PayPeriodType } from '@/common/rules/payroll/period-pay';
import { Button } from '@/common/ui/controls/button';
import { badgeVariants } from '@/common/ui/display/badge';
import { Card } from '@/common/ui/display/card';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { type PayrollFilters, type PayrollPeriodDates, periodError } from './payroll-filters';

/**
 * The value kept in the filters and its label, in the order in which the select shows them.
 */
const PERIOD_TYPES: readonly (readonly [PayPeriodType, string])[] = [
  ['weekly', 'Semanal'],
  ['biweekly', 'Quincenal'],
  ['monthly', 'Mensual'],
  ['custom', 'Personalizado'],
];

interface PayrollPeriodFiltersProps {
  filters: PayrollFilters;
  /**
   * Takes just the fields that changed; usePayrollFilters lays them over the current ones.
   * Choosing 'custom' after a week therefore starts the two date fields with that week's dates.
   */
  onFiltersChange: (changes: Partial<PayrollFilters>) => void;
  onRefresh: () => void;
}

export function PayrollPeriodFilters({ filters, onFiltersChange, onRefresh }: PayrollPeriodFiltersProps) {
  const { periodType, startDate, endDate, employeeSearch } = filters;
  // The text being typed, kept apart from the applied search so that a keystroke does not narrow
  // the table. It is handed over on submit.
  const [search, setSearch] = useState(employeeSearch);
  /** The field says it itself, whichever of the two it is. */
  const isYearShort = hasShortYear(startDate) || hasShortYear(endDate);
  // Called as a function and not used as a component: a component defined in here would be a new
  // one on each render, and React would mount the input again and lose the focus. An emptied date
  // arrives as '', for which periodOf gives no period.
  const dateField = (name: keyof PayrollPeriodDates, label: string, error?: string | null) => (
    <Field label={label} className="w-48" error={error}>
      <Input type="date" value={filters[name]} onChange={({ target }) => onFiltersChange({ [name]: target.value })} />
    </Field>
  );
  // Dates that follow from the calendar are shown as a badge and cannot be edited. An error of the
  // range goes under the end date: a period from the 10th to the 5th is refused there.
  return (
    <Card className="flex-row flex-wrap items-start gap-3 px-4 pt-3">
      <Field label="Periodo" className="w-44">
        <SelectField
          value={periodType}
          onValueChange={(type) => onFiltersChange({ periodType: type as PayPeriodType })}
        >
          {PERIOD_TYPES.map(([value, label]) => (
            <SelectItem key={value} value={value}>
              {label}
            </SelectItem>
          ))}
        </SelectField>
      </Field>
      {periodType === 'custom' ? (
        <>
          {dateField('startDate', 'Fecha Inicio')}
          {dateField('endDate', 'Fecha Fin', isYearShort ? null : periodError(filters))}
        </>
      ) : (
        <span className={badgeVariants({ className: 'mt-7.5' })}>
          {formatDayLocale(startDate, { day: 'numeric', month: 'short' })} -{' '}
          {formatDayLocale(endDate, { day: 'numeric', month: 'short', year: 'numeric' })}
        </span>
      )}
      <form
        className="ml-auto flex items-start gap-2"
        onSubmit={(event) => {
          // Keeps the browser from submitting the form itself, which would load the page again.
          event.preventDefault();
          // " ana " is applied as "ana", and blanks alone become the empty search that finds
          // everybody.
          onFiltersChange({ employeeSearch: search.trim() });
        }}
      >
        <Field label="Buscar Empleado" className="w-56">
          <Input
            type="search"
            placeholder="Nombre del empleado..."
            className="h-10"
            value={search}
            onChange={({ target }) => setSearch(target.value)}
            onClear={() => {
              setSearch('');
              // Clearing applies at once, without a submit; setSearch alone would empty the field
              // and leave the table narrowed.
              onFiltersChange({ employeeSearch: '' });
            }}
          />
        </Field>
        <Button
          type="submit"
          variant="neutral"
          outline
          aria-label="Buscar"
          title="Buscar"
          className="mt-5 size-10 p-0"
          icon={<Search aria-hidden />}
        />
        <Button
          variant="neutral"
          outline
          aria-label="Refrescar datos"
          title="Refrescar datos"
          className="mt-5 size-10 p-0"
          icon={<RotateCw aria-hidden />}
          onClick={onRefresh}
        />
      </form>
    </Card>
  );
}
