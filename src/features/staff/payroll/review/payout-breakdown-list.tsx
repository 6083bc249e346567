/** How the amount of a wage from the drawer came about, line by line. */
import { fromCents } from '@/common/money/cents';
import { formatMinutesAsHours, formatShortDate } from '@/common/rules/payroll/wage-rules';
import type { PayoutBreakdown } from '../records/payout-reviews';
import { PayrollAmount, SignedCentsAmount } from './payroll-amounts';

const minutesOf = ({ m_from, m_to }: { m_from: number; m_to: number }) =>
  `${formatMinutesAsHours(m_from)} → ${formatMinutesAsHours(m_to)}`;

/**
 * Without a stored week the list opens with the agreed total and its reason; otherwise it opens
 * with the week's amount, and the reason goes with the difference. A difference of 0 is left out
 * unless it has a reason, and a null one is always left out. With semana 100000, a correction of
 * -5000 and diferencia 2000, the lines show 1000, −50 and +20 pesos. Discarded stretches come last
 * and carry no sign.
 */
export function PayoutBreakdownList({ desglose }: { desglose: PayoutBreakdown }) {
  const { semana, correcciones, descartados, diferencia, motivo, total } = desglose;
  // When there is no reason, this is null or an empty text, and React draws nothing for either.
  const reason = motivo && ` · «${motivo}»`;
  return (
    <ul className="flex flex-wrap gap-x-5 gap-y-0.5 text-sm text-secondary">
      {semana === null ? (
        <li>
          Sin sugerido guardado: acordado <PayrollAmount value={fromCents(total)} />
          {reason}
        </li>
      ) : (
        <li>
          Semana según checadas: <PayrollAmount value={fromCents(semana)} />
        </li>
      )}
      {correcciones.map((one, index) => (
        <li key={index}>
          {one.invalido ? 'Corrección no reconocida' : 'Corrección de otra semana'} · {formatShortDate(one.d)}:{' '}
          {minutesOf(one)}: <SignedCentsAmount cents={one.cents} />
        </li>
      ))}
      {diferencia !== null && (diferencia !== 0 || motivo) && (
        <li>
          Diferencia: <SignedCentsAmount cents={diferencia} />
          {reason}
        </li>
      )}
      {descartados.map((one, index) => (
        <li key={index}>
          {one.invalido ? 'Descarte no reconocido' : 'No se paga (acuerdo fuera)'} · {formatShortDate(one.d)}:{' '}
          {minutesOf(one)}, <PayrollAmount value={fromCents(one.cents)} /> ·{' '}
          {one.motivo ? `«${one.motivo}»` : 'sin motivo'}
        </li>
      ))}
    </ul>
  );
}
