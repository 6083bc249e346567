/** How the payment adds up: what attendance gave, and the lines that the user adds. */
import { Plus, Trash2 } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import { flushSync } from 'react-dom';
import { type Control, useController } from 'react-hook-form';
import { toCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { formatDuration } from '@/common/rules/payroll/checker-times';
import {
  formatHours,
  OVERTIME_ADJUSTMENT_ID,
  overtimeAdjustment,
  overtimeStatusText,
  rateBasisText,
} from '@/common/rules/payroll/payment-texts';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { ErrorLine } from '@/common/ui/fields/error-line';
import { Input } from '@/common/ui/fields/input';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import type { EmployeePeriodDetail } from '../detail/use-employee-period-detail';
import { PayrollAmount } from '../payroll/payroll-amount';
import { type AdjustmentLine, type PaymentAmounts, type PaymentForm, toAdjustments } from './payment-form';

/**
 * The base and net amounts arrive ready-made; this component shows them and changes the
 * adjustments they depend on.
 */
interface PaymentBreakdownProps {
  control: Control<PaymentForm>;
  detail: EmployeePeriodDetail;
  amounts: PaymentAmounts;
}

const Line = ({ children, amount }: { children: ReactNode; amount: ReactNode }) => (
  <div className="flex min-h-8 items-center justify-between gap-4">
    <span className="flex flex-wrap items-center gap-x-1.5">{children}</span>
    <span className="font-medium tabular-nums">{amount}</span>
  </div>
);

/**
 * Serves both as the input's label and as the selector by which `addEmptyLine` finds it. Written
 * separately, a change to one of them would silently stop the focus from moving.
 */
const DESCRIPTION = 'Descripción';

/**
 * Marks the lines that come from attendance and can't be edited here.
 */
const Auto = () => <Badge>auto</Badge>;

/**
 * Late deductions and holiday bonuses are read from the summary and shown without controls. What
 * the user adds lives in the form's `adjustments` field as a whole array. Overtime is merely
 * offered: it becomes part of the adjustments once its button adds a line for it.
 */
export function PaymentBreakdown({ control, detail, amounts }: PaymentBreakdownProps) {
  const { summary, employee } = detail;
  const { totalPaidHours, lateDeductions, holidayBonuses, overtimePay, totalOvertimeHours } = summary;
  const { rateBasis } = employee;
  // One controller for the whole list: every change hands the form a new array and leaves the old
  // one untouched.
  const { field, fieldState } = useController({ control, name: 'adjustments' });
  const lines = field.value;
  const section = useRef<HTMLElement>(null);
  const addButton = useRef<HTMLButtonElement>(null);
  // Appends to the lines of this render, so two calls before the next render would lose the first
  // line.
  const add = (line: AdjustmentLine) => field.onChange([...lines, line]);
  // Overtime counts here even before it is added, because its offer already takes up a row: with
  // no lines and an overtime pay of 120, "Sin ajustes" isn't shown.
  const isEmpty = lines.length === 0 && !(lateDeductions > 0 || holidayBonuses > 0 || overtimePay > 0);

  /** Its description takes the focus, so that it can be typed at once. */
  function addEmptyLine() {
    // Forces the new line into the DOM before the next statement looks for it. With an ordinary
    // update the query would still find the old fields, and the focus would land on the previous
    // line or nowhere. The random id is the line's React key, so its inputs survive while it is
    // edited. A null amount leaves the money field empty instead of showing 0.
    flushSync(() => add({ id: crypto.randomUUID(), type: 'bonus', description: '', amount: null }));
    // Searched within this section, in document order, so the last match belongs to the line just
    // added.
    const fields = section.current?.querySelectorAll<HTMLElement>(`[aria-label="${DESCRIPTION}"]`) ?? [];
    [...fields].at(-1)?.focus();
  }

  // The suggested bonus is in pesos while the lines hold cents: 120.5 becomes 12050. Its button is
  // disabled as long as a line with OVERTIME_ADJUSTMENT_ID exists, which keeps the same overtime
  // from being added twice; removing that line offers it again.
  function addOvertime() {
    const bonus = overtimeAdjustment(totalOvertimeHours, overtimePay);
    add({ ...bonus, amount: toCents(bonus.amount) });
  }

  // An edited line is found by identity, which works because `line` comes from the very array that
  // is mapped. Its copy takes its place, and the other lines keep their objects. The ids can't be
  // edited, so the React keys stay stable.
  return (
    <section
      ref={section}
      aria-label="Desglose"
      className="col-span-2 mb-3 flex flex-col rounded-control border border-line px-3 py-2"
    >
      <Line amount={<PayrollAmount>{formatMoney(amounts.base)}</PayrollAmount>}>
        {formatDuration(totalPaidHours)} ({formatHours(totalPaidHours)})
        <PayrollAmount>
          <span className="text-secondary">× {formatMoney(rateBasis.hourlyRate)}/hr</span>
        </PayrollAmount>
      </Line>
      <PayrollAmount>
        <p className="pb-1 text-xs text-secondary">{rateBasisText(rateBasis)}</p>
      </PayrollAmount>
      {rateBasis.source === 'default' && (
        <p className="pb-1 text-xs text-warning">Registra el horario del empleado para una tarifa exacta.</p>
      )}
      <div className="mt-1 flex items-center justify-between border-t border-line pt-2">
        <h3 className="font-semibold">Ajustes</h3>
        <Button
          ref={addButton}
          variant="neutral"
          outline
          size="small"
          icon={<Plus aria-hidden />}
          onClick={addEmptyLine}
        >
          Agregar
        </Button>
      </div>
      {lateDeductions > 0 && (
        <Line
          amount={
            <PayrollAmount>
              <span className="text-danger">-{formatMoney(lateDeductions)}</span>
            </PayrollAmount>
          }
        >
          Retardos ({summary.totalLateArrivals}) <Auto />
        </Line>
      )}
      {holidayBonuses > 0 && (
        <Line
          amount={
            <PayrollAmount>
              <span className="text-success">+{formatMoney(holidayBonuses)}</span>
            </PayrollAmount>
          }
        >
          Bono festivo <Auto />
        </Line>
      )}
      {overtimePay > 0 && (
        <Line
          amount={
            <Button
              variant="neutral"
              outline
              size="small"
              disabled={lines.some(({ id }) => id === OVERTIME_ADJUSTMENT_ID)}
              onClick={addOvertime}
            >
              Agregar como bono
            </Button>
          }
        >
          Tiempo extra
          <PayrollAmount>
            ({overtimeStatusText(overtimePay, toAdjustments(lines))}) · {formatDuration(totalOvertimeHours)} ·{' '}
            {formatMoney(overtimePay)}
          </PayrollAmount>
        </Line>
      )}
      {lines.map((line, index) => (
        <AdjustmentFields
          key={line.id}
          line={line}
          isRefused={fieldState.invalid}
          onChange={(changes) => field.onChange(lines.map((one) => (one === line ? { ...one, ...changes } : one)))}
          onRemove={() => {
            field.onChange(lines.filter((one) => one !== line));
            // The button that was just pressed disappears with its line and would take the focus
            // with it. Moving it to "Agregar" lets a keyboard user go on from within this section.
            addButton.current?.focus();
          }}
          number={index + 1}
        />
      ))}
      {isEmpty && <p className="py-1 text-secondary">Sin ajustes</p>}
      <ErrorLine className="py-1">{fieldState.error?.message}</ErrorLine>
      <div className="mt-1 flex items-baseline justify-between border-t border-line pt-2 font-semibold">
        Total
        <span className="font-display text-lg tabular-nums">
          <PayrollAmount>{formatMoney(amounts.net)}</PayrollAmount>
        </span>
      </div>
    </section>
  );
}

interface AdjustmentFieldsProps {
  line: AdjustmentLine;
  /**
   * Counted from 1 and used in the labels alone. It shifts when an earlier line is removed, so it
   * is no identity.
   */
  number: number;
  /** Some line is wrong, not always this one. */
  isRefused: boolean;
  /**
   * Receives just the changed fields, such as `{ amount: 5000 }`, which the caller merges into the
   * line.
   */
  onChange: (changes: Partial<AdjustmentLine>) => void;
  onRemove: () => void;
}

/**
 * Since the refusal concerns the list as a whole, each line works out whether it is to blame. An
 * amount of 5000 with a blank description marks the description, and an amount of -100 marks the
 * amount. An untouched line marks neither, because Number(null) is 0. The `|| undefined` leaves
 * the attribute out when there is nothing to mark. The conditions have to follow the form's own
 * checks, or an error would show with no field marked.
 */
const AdjustmentFields = ({ line, number, isRefused, onChange, onRemove }: AdjustmentFieldsProps) => (
  <div role="group" aria-label={`Ajuste ${number}`} className="flex items-center gap-2 py-1">
    <div className="w-32 shrink-0">
      <SelectField
        aria-label="Tipo"
        value={line.type}
        onValueChange={(type) => onChange({ type: type as AdjustmentLine['type'] })}
      >
        <SelectItem value="bonus">Bono</SelectItem>
        <SelectItem value="deduction">Descuento</SelectItem>
      </SelectField>
    </div>
    <Input
      aria-label={DESCRIPTION}
      placeholder="Descripción..."
      aria-invalid={(isRefused && Number(line.amount) > 0 && !line.description.trim()) || undefined}
      value={line.description}
      onChange={({ target }) => onChange({ description: target.value })}
    />
    <div className="w-36 shrink-0">
      <MoneyInput
        aria-label="Monto del ajuste"
        signed
        placeholder="0"
        aria-invalid={(isRefused && Number(line.amount) < 0) || undefined}
        value={line.amount}
        onChange={(amount) => onChange({ amount })}
      />
    </div>
    <Button
      variant="neutral"
      text
      aria-label={`Quitar el ajuste ${number}`}
      title="Quitar"
      className="size-9 shrink-0 p-0"
      icon={<Trash2 aria-hidden />}
      onClick={onRemove}
    />
  </div>
);
