/** The drawer that wages are paid from, and those it has paid. */
import { SensitiveValue } from '@/common/access-guards/sensitive-value';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { timeOfDayInZone } from '@/common/days/clock-times';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import type { Pesos } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { describeWagePayout } from '@/common/rules/payroll/wage-rules';
import { Button } from '@/common/ui/controls/button';
import { Card, CardContent, CardFooter, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Status } from '@/common/ui/display/status';
import { Alert } from '@/common/ui/feedback/alert';
import type { EfectivoDelCajon } from '@/features/sales/drawer/public/drawer-sufficiency';
import { sumWagePayouts, wageConceptName } from '@/features/sales/drawer/public/drawer-wages';

/**
 * Shows one of several states of the drawer. An open session gives the status with its hour and,
 * where enCaja is not null, the cash, which SensitiveValue wraps. A failed read gives an alert
 * with a retry button. A finished read without a session asks the user to open a shift. When the
 * session belongs to somebody else, both the warning and the closing sentence say that the money
 * leaves that person's drawer.
 */
export function ShiftCard({ cajon }: { cajon: EfectivoDelCajon }) {
  const { sessionId, enCaja, deOtraPersona, errorDelResumen } = cajon;
  // A missing sessionId means that there is no shift only once the read has ended without error.
  // Without this check, "Sin turno" and the request to open a shift would flash up while loading,
  // or stand beside the error. "Abierto" doesn't wait for it, since a sessionId is proof enough.
  const isKnown = !errorDelResumen && !cajon.isLoading;
  const zone = useGymTimeZone();
  // May be null, in which case the status reads "Abierto" without an hour. Otherwise the hour is
  // given in the gym's zone, not in the computer's.
  const openedAt = leerMarcaDeTiempo(cajon.abiertoEn);
  return (
    <Card>
      <CardHeader className="justify-between">
        <CardTitle>Tu turno</CardTitle>
        {sessionId ? (
          <Status>Abierto{openedAt !== null && ` ${timeOfDayInZone(openedAt, zone)}`}</Status>
        ) : (
          isKnown && <Status tone="off">Sin turno</Status>
        )}
      </CardHeader>
      <CardContent className="gap-3">
        {errorDelResumen && (
          <Alert
            kind="danger"
            action={
              <Button size="small" variant="neutral" onClick={cajon.reintentar}>
                Intentar de nuevo
              </Button>
            }
          >
            No se pudo leer el efectivo del cajón en este equipo.
          </Alert>
        )}
        {deOtraPersona && (
          <Alert kind="warning">El turno abierto es de {deOtraPersona}: lo que pagues sale de su cajón.</Alert>
        )}
        {sessionId && enCaja !== null && (
          <SensitiveValue figure="sales.day_sales.expected_cash">
            <p className="flex flex-col rounded-control bg-recessed px-3.5 py-2.5">
              <span className="text-sm text-secondary">Efectivo en el cajón</span>
              <span className="font-display text-xl font-semibold tabular-nums">{formatMoney(enCaja)}</span>
            </p>
          </SensitiveValue>
        )}
        {isKnown && (
          <p className="text-sm text-secondary">
            {sessionId
              ? deOtraPersona
                ? 'Los sueldos que pagues salen de este efectivo y aparecen en su corte.'
                : 'Los sueldos que pagues salen de este efectivo y aparecen en tu corte.'
              : 'Abre tu turno de caja para pagar sueldos.'}
          </p>
        )}
      </CardContent>
    </Card>
  );
}

/** An amount tells what somebody earns. */
const PaidAmount = ({ amount }: { amount: Pesos }) => (
  <span className="shrink-0 text-main tabular-nums">
    <SensitiveValue figure="reception.payroll_payout_amounts">−{formatMoney(amount)}</SensitiveValue>
  </span>
);

/**
 * The total is summed from the same lines that are listed, so the two agree. It goes through
 * PaidAmount like each line, because with a single payout an open total would give away the hidden
 * amount. Position and difference reason are passed on as null, which keeps them out of the
 * description under each name.
 */
export function PaidInShiftCard({ lines }: { lines: EfectivoDelCajon['sueldosPagados'] }) {
  const zone = useGymTimeZone();
  // Has to stay below the hook: React needs the same hooks on every render, and the list can go
  // from empty to filled while the card is mounted.
  if (lines.length === 0) return null;
  return (
    <Card>
      <CardHeader>
        <CardTitle>Pagados en este turno</CardTitle>
      </CardHeader>
      <ul className="flex flex-col px-4 py-2">
        {lines.map((line) => (
          <li key={line.id} className="flex items-center justify-between gap-3 py-1.5">
            <div className="min-w-0">
              <p className="truncate font-medium">{wageConceptName(line)}</p>
              <p className="text-xs text-secondary">
                {describeWagePayout({ ...line, positionName: null, differenceReason: null }, zone)}
              </p>
            </div>
            <PaidAmount amount={line.amount} />
          </li>
        ))}
      </ul>
      <CardFooter className="justify-between font-medium">
        Total <PaidAmount amount={sumWagePayouts(lines)} />
      </CardFooter>
    </Card>
  );
}
