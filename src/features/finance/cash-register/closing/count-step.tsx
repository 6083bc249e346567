/** Counting the drawer: the total as it is, or piece by piece. */
import { useState } from 'react';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { timeOfDayInZone } from '@/common/days/clock-times';
import { parseDateTime } from '@/common/days/date-texts';
import { centsOrNull, fromCents, pesosOrNull } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { Accordion } from '@/common/ui/controls/accordion';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Alert } from '@/common/ui/feedback/alert';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { CollapsibleSection } from './collapsible-section';
import { CASH_DENOMINATIONS, denominationsTotal, parsePieces } from './denominations';
import type { CloseDayFlow } from './use-close-day-flow';

/**
 * The first entry of each pair is matched against the kind of a denomination; the order is that on
 * the screen.
 */
const KINDS = [
  ['bill', 'Billetes'],
  ['coin', 'Monedas'],
] as const;

/**
 * Keeps no state: each keystroke goes to the flow, and the pieces come back from there. The notice
 * about a recount shows the difference without its sign, so a drawer short by 50 and one over by
 * 50 read the same.
 */
function DenominationPanel({ flow }: { flow: CloseDayFlow }) {
  const { denominations } = flow.count;
  return (
    <div className="flex flex-col gap-3">
      {flow.recountOf !== null && (
        <Alert kind="warning">
          La diferencia es de {formatMoney(Math.abs(flow.recountOf))}. Cuenta pieza por pieza para descartar un error de
          conteo.
        </Alert>
      )}
      <div className="grid gap-x-8 sm:grid-cols-2">
        {KINDS.map(([kind, title]) => (
          // Bills and coins of the same value differ by their group's name only.
          <section key={kind} role="group" aria-label={title}>
            <h3 className="pb-1 text-xs font-medium text-secondary">{title}</h3>
            {CASH_DENOMINATIONS.filter((one) => one.kind === kind).map(({ key, label, cents }) => {
              // A denomination that was never touched has no entry and counts as 0.
              const pieces = denominations[key] ?? 0;
              // Zero is shown as an empty field, so that typing does not start behind a 0. The
              // other denominations are spread into each change because the map is handed over
              // whole; without them, typing one would lose the rest. The sum stays in cents until
              // it is shown: 3 pieces of 50000 cents are 150000, or $1,500.00.
              return (
                <div key={key} className="flex items-center gap-3 py-0.5 tabular-nums">
                  <span className="w-12">{label}</span>
                  <Input
                    aria-label={`Piezas de ${label}`}
                    inputMode="numeric"
                    placeholder="0"
                    value={pieces || ''}
                    onChange={(event) =>
                      flow.change({ denominations: { ...denominations, [key]: parsePieces(event.target.value) } })
                    }
                    className="h-8 w-16 text-right"
                  />
                  <span className={pieces > 0 ? 'flex-1 text-right' : 'flex-1 text-right text-secondary'}>
                    {formatMoney(fromCents(cents * pieces))}
                  </span>
                </div>
              );
            })}
          </section>
        ))}
      </div>
    </div>
  );
}

/**
 * Shows the count that the flow holds and sends every edit back to it, so nothing is lost when
 * this step gives way to the review. The total has two sources, typed by hand or derived from the
 * pieces, and while it is derived the field is read-only and does not take the focus.
 */
export function CountStep({ flow }: { flow: CloseDayFlow }) {
  // A counted value of null means that nothing was entered, while 0 is a real count. The button
  // that clears therefore appears for 0 too.
  const { count, counted, isDerivedTotal, draftSavedAt } = flow;
  // The only state of this step: clearing waits for a confirmation, since the pieces may be long
  // work.
  const [isClearing, setClearing] = useState(false);
  const zone = useGymTimeZone();
  // Whoever may not see the expected cash counts without a reference, and learns of a difference
  // only on the review.
  const maySeeExpected = useFigure('sales.day_sales.expected_cash') === 'show';
  // The time doubles as the switch of the notice: without one, nothing is said about a resumed
  // count.
  const draftTime = parseDateTime(draftSavedAt);
  // Used for the panel's heading only, and it can differ from the counted amount. With 3 pieces of
  // $500 and a closed panel in which 6200 was then typed above, the heading says $1,500.00 while
  // the count is 6,200.00.
  const total = denominationsTotal(count.denominations);
  // The accordion speaks in lists of open sections, the flow in a single flag: an empty list is
  // closed, and any entry is open.
  return (
    <div className="flex flex-col gap-3">
      {draftTime && (
        <Alert
          action={
            <Button size="small" variant="neutral" onClick={flow.dismissDraftNotice}>
              Entendido
            </Button>
          }
        >
          {flow.isOwnDraft ? 'Retomamos tu conteo de las' : 'Retomamos el conteo de las'}{' '}
          {timeOfDayInZone(draftTime, zone)}
        </Alert>
      )}
      {/* Enter goes on by a submit, not by a key handler: the Enter of a barcode scan is prevented, and must do nothing. */}
      <form
        noValidate
        onSubmit={(event) => {
          // Without this the browser would send the form and reload the page. The form has no
          // submit button, and in that case Enter submits it only while it holds a single text
          // field; a second one would stop the key from working. "Continuar" stands outside, in
          // the dialog's footer, so its being disabled does not hold an Enter back.
          event.preventDefault();
          flow.goToReview();
        }}
      >
        <Field
          label={
            <span className="flex items-center gap-2">
              ¿Cuánto efectivo hay en el cajón?
              {isDerivedTotal && <Badge>Del desglose</Badge>}
            </span>
          }
          hint={
            isDerivedTotal
              ? 'El total sale del desglose. Cierra el panel para escribirlo a mano.'
              : 'Cuenta el cajón y escribe el total. El sistema te dirá después si cuadra.'
          }
        >
          <div className="[&_span]:h-12 [&_span]:max-h-none [&_span]:text-xl">
            <MoneyInput
              autoFocus={!isDerivedTotal}
              readOnly={isDerivedTotal}
              value={centsOrNull(counted)}
              onChange={(cents) => flow.change({ typedPesos: pesosOrNull(cents) })}
              className="h-12 text-2xl font-semibold"
            />
          </div>
        </Field>
      </form>
      {maySeeExpected && (
        <p className="text-secondary">
          Referencia: {formatMoney(flow.summary.data?.cashDrawer.expectedCash)} esperados según el sistema.
        </p>
      )}
      <Accordion
        value={count.denominationsOpen ? ['denominations'] : []}
        onValueChange={(open) => flow.setDenominationsOpen(open.length > 0)}
      >
        <CollapsibleSection
          id="denominations"
          title="Contar por denominación"
          summary={total > 0 ? formatMoney(total) : 'opcional'}
        >
          <DenominationPanel flow={flow} />
        </CollapsibleSection>
      </Accordion>
      {counted !== null && (
        <Button variant="neutral" text size="small" className="-ml-2.5 self-start" onClick={() => setClearing(true)}>
          Limpiar conteo
        </Button>
      )}
      <ConfirmDialog
        open={isClearing}
        onOpenChange={setClearing}
        title="¿Vaciar el conteo?"
        description="Se borra el importe y el desglose por denominación. Tendrás que contar el cajón otra vez."
        cancelLabel="Conservar"
        actionLabel="Vaciar"
        variant="danger"
        onConfirm={flow.clearCount}
      />
    </div>
  );
}
