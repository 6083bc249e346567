/** An employee in the list of the wages tab. */
import { SensitiveValue } from '@/common/access-guards/sensitive-value';
import { fromCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import {
  formatPayPeriodRange,
  formatShortDate,
  lastCallText,
  lastPaidPeriodEnd,
  neverOfferedText,
  wagePayRowAction,
} from '@/common/rules/payroll/wage-rules';
import { Button } from '@/common/ui/controls/button';
import { Status } from '@/common/ui/display/status';
import { Skeleton } from '@/common/ui/feedback/skeleton';
import { CellText, TableCell, TableRow } from '@/common/ui/lists/table';
import type { EmployeeWageFigures, WagePayableEmployee } from './wage-figures';

interface WagePayableRowProps {
  empleado: WagePayableEmployee;
  /** Undefined until computed. */
  cuentas: EmployeeWageFigures | undefined;
  /**
   * Has to be told apart from accounts that are still undefined, or a failed calculation would
   * look like one that is still running.
   */
  calculoFallido: boolean;
  hayTurno: boolean;
  /**
   * Only goes into the choice of the action; the suggested amount is guarded separately, by
   * SensitiveValue.
   */
  veImportes: boolean;
  /**
   * Hides the button that pays. A disabled button is shown regardless, with its reason.
   */
  puedePagar: boolean;
  onPagar: () => void;
}

/**
 * The order of the cases matters. A period that is not payable shows a dash even if the
 * calculation failed, and a failure is tested before missing accounts, which would otherwise show
 * the placeholder for good.
 */
function Suggested({ empleado, cuentas, calculoFallido }: WagePayableRowProps) {
  if (empleado.periodo.estado !== 'pagable') return '—';
  if (calculoFallido) return 'No se pudo calcular';
  if (!cuentas?.sugerido)
    return (
      <span role="status" aria-label="Calculando">
        <Skeleton className="ml-auto h-4 w-16" />
      </span>
    );
  // Added in cents and converted once, so no fractions of pesos are summed: 150000 suggested plus
  // an adjustment of 2550 gives 152550 cents, shown as 1525.50 pesos.
  return (
    <SensitiveValue figure="reception.payroll_payout_amounts">
      {formatMoney(fromCents(cuentas.sugerido.suggestedCents + cuentas.ajuste.importeCents))}
    </SensitiveValue>
  );
}

/**
 * Decides nothing about paying by itself: the button only calls onPagar, and payOnce checks the
 * drawer and the period again when the payment is made.
 */
export function WagePayableRow(props: WagePayableRowProps) {
  const { empleado, cuentas, hayTurno, veImportes, puedePagar, onPagar } = props;
  const { fullName, positionName, monthlySalary, periodo } = empleado;
  const { estado, periodStart, periodEnd } = periodo;
  // One action drives both the period column and the button, so the text and what can be pressed
  // always agree.
  const action = wagePayRowAction({ estado, monthlySalary, hayTurno, veImportes });
  const lastPaid = lastPaidPeriodEnd(empleado);
  // Written out under the period only while a drawer is open. Without one, the reason is left to
  // the disabled button. When it does not apply the value is false, which React does not render.
  const reason = action.tipo === 'apagado' && hayTurno && action.motivo;
  // Undefined until the accounts are there, so no warning shows before that. Either text may come
  // back empty and is then skipped below, where the text also serves as the key, so the two notes
  // must differ.
  const notes = cuentas && [
    lastCallText(cuentas.ajuste.candidatos, periodStart),
    neverOfferedText(cuentas.diasSinOfrecer),
  ];
  return (
    <TableRow>
      <TableCell minWidth="11rem" className="font-medium">
        <CellText note={positionName}>{fullName}</CellText>
      </TableCell>
      <TableCell>{lastPaid ? formatShortDate(lastPaid) : 'Nunca'}</TableCell>
      <TableCell className="whitespace-normal">
        {action.tipo === 'estado' ? (
          <>
            <Status tone={action.tono === 'ok' ? 'ok' : 'warning'}>{action.etiqueta}</Status>
            {action.ayuda && <p className="py-1 text-xs text-secondary">{action.ayuda}</p>}
          </>
        ) : (
          <>
            {formatPayPeriodRange(periodStart, periodEnd)}
            {reason && <p className="py-1 text-xs text-secondary">{reason}</p>}
          </>
        )}
        {notes?.map(
          (note) =>
            note && (
              <p key={note} className="py-1 text-xs text-warning">
                {note}
              </p>
            ),
        )}
      </TableCell>
      <TableCell className="text-right">
        <Suggested {...props} />
      </TableCell>
      <TableCell className="text-right">
        {action.tipo === 'pagar' && puedePagar && (
          <Button size="small" variant="neutral" onClick={onPagar} aria-label={`Pagar a ${fullName}`}>
            Pagar
          </Button>
        )}
        {action.tipo === 'apagado' && (
          <Button size="small" variant="neutral" disabledReason={action.motivo}>
            Pagar
          </Button>
        )}
      </TableCell>
    </TableRow>
  );
}
