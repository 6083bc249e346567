/** Records how the rest of a partly paid wage was paid: by transfer, or with the cash of other cuts. */
import { useState } from 'react';
import { SensitiveValue, useFigure } from '@/common/access-guards/sensitive-value';
import { messageForUser } from '@/common/async/action-error';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { type Cents, fromCents, maxCents, type Pesos, toCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import {
  cashCutLabel,
  cashCutStateBadge,
  type CashCutToCover,
  splitAcrossCashCuts,
  toDisbursementBody,
} from '@/common/rules/payroll/cash-cuts';
import { formatPayPeriodRange } from '@/common/rules/payroll/wage-rules';
import { ErrorDelServidor } from '@/common/server/server-error';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { Status } from '@/common/ui/display/status';
import { Alert } from '@/common/ui/feedback/alert';
import { DataView } from '@/common/ui/feedback/data-view';
import { toast } from '@/common/ui/feedback/toast';
import { Checkbox } from '@/common/ui/fields/checkbox';
import { Field } from '@/common/ui/fields/field';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { GuardedDialog } from '@/common/ui/forms/guarded-dialog';
import {
  DialogCancel,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/common/ui/overlays/dialog';
import type { useCoverRemainingPay } from '../public/payroll-payments';
import { formatDayMonth, formatDayMonthTime } from '../records/payment-origin';
import type { PartiallyPaidItem } from '../records/payout-reviews';
import { useCashCutsToCover } from './cash-cuts-to-cover';
import { validateCoverAmount } from './validate-cover-amount';

export type CoverMethod = 'TRANSFER' | 'CASH_REGISTER';

/**
 * This key guards the prefilled amount as well as the pending figures shown, so a viewer without
 * it can't read the debt from the input.
 */
const AMOUNTS = 'hr.employees.payroll.amounts';
const NOT_SENT = 'No se pudo registrar el pago del resto del sueldo';

interface CoverRemainingPayDialogProps {
  /** It may get another pending amount by sync while the dialog is open. */
  pago: PartiallyPaidItem;
  metodo: CoverMethod;
  /**
   * Made by the caller, because the keys of parts whose answer was lost live in this hook and
   * would go with the dialog.
   */
  covering: ReturnType<typeof useCoverRemainingPay>;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/** Give it a new key for each opening. */
export function CoverRemainingPayDialog(props: CoverRemainingPayDialogProps) {
  const { pago, metodo, covering, open, onOpenChange } = props;
  const zone = useGymTimeZone();
  const isCash = metodo === 'CASH_REGISTER';
  const showsAmounts = useFigure(AMOUNTS) === 'show';
  // Cuts are asked for only while the dialog is open for cash; a transfer draws on none.
  const read = useCashCutsToCover(open && isCash);
  // The initial value is taken once per mount, so a later sync of the pending amount doesn't
  // overwrite what the user typed. Without the right to see amounts the field starts empty, since
  // a prefilled one would show the debt.
  const [amount, setAmount] = useState(() => (showsAmounts ? toCents(pago.pendiente) : null));
  /** Cut ids in the order in which they were ticked. */
  const [ticked, setTicked] = useState<readonly string[]>([]);
  const [failure, setFailure] = useState<string | null>(null);
  const [isSending, setSending] = useState(false);
  // Has no setter on purpose: it keeps the paid amount of the moment of opening. It is part of the
  // request from which the idempotency key is found, so a value that followed the sync would give
  // a retry of the same part a new key, and the part could be booked twice.
  const [paidBefore] = useState(pago.paidAmount);
  /**
   * What the parts were computed from, until the server has answered for certain. The first part changes what its cut
   * holds, so parts computed anew would take the same money once more from the next cut.
   */
  const [basis, setBasis] = useState<{ pendiente: Pesos; list: readonly CashCutToCover[] } | null>(null);

  // Live figures apply until the first submit. From then on the frozen ones do, until the server
  // settles the attempt or the user changes the amount or the cuts.
  const { pendiente, list: knownCuts } = basis ?? { pendiente: pago.pendiente, list: read.data ?? [] };
  const pending = toCents(pendiente);
  // Walking the ticked ids, not the list, keeps the order of ticking, which decides who gives
  // first. An id whose cut has left the list is dropped here, so it neither counts as available
  // nor gets a part.
  const cuts = ticked.flatMap((id) => knownCuts.find((cut) => cut.id === id) ?? []);
  const available = cuts.map(({ id, disponible }) => ({ id, disponible: toCents(disponible) }));
  const verdict = validateCoverAmount({ metodo, importe: amount, pendiente: pending, turnos: available });
  // What the field shows is milder than the verdict, which still blocks the submit. An empty field
  // shows no problem. With cash and no cut ticked, the amount is checked as if it were a transfer:
  // 1500 against 1000 pending is reported at once, but a valid amount doesn't yet raise the demand
  // to choose a cut.
  const shownProblem =
    amount === null
      ? null
      : isCash && cuts.length === 0
        ? validateCoverAmount({ metodo: 'TRANSFER', importe: amount, pendiente: pending })
        : verdict;
  // Each part becomes one request. With 600 to cover and ticked cuts that hold 300 and 500, the
  // first gives 300 and the second the other 300. A transfer is a single part with an empty id, as
  // it belongs to no cut.
  const parts: { id: string; monto: Cents }[] =
    amount === null || amount <= 0 ? [] : isCash ? splitAcrossCashCuts(amount, available) : [{ id: '', monto: amount }];
  const partOf = (id: string) => parts.find((part) => part.id === id)?.monto;
  // Only closed cuts that really give money need the warning about the adjustment after signing.
  // One that is ticked but gets no part is left out.
  const signed = cuts.filter(({ id, closedAt }) => closedAt && partOf(id) !== undefined);
  const name = pago.employeeName ?? 'Empleado';
  const period = formatPayPeriodRange(pago.periodStart, pago.periodEnd);

  // Sends the parts in order and stops at the first that fails. The checks repeat those of the
  // button, because a form can also be submitted without it, and they keep a second submit out
  // while one is running.
  async function send() {
    if (isSending || verdict !== null || parts.length === 0 || !open) return;
    setFailure(null);
    // Must be set before the first request: once that is booked, a sync may change the pending
    // amount and the cuts while the loop is still running.
    setBasis({ pendiente, list: knownCuts });
    setSending(true);
    // Declared outside the try block, so that the catch can tell a failure of the whole from one
    // that left some parts booked.
    let sent = 0;
    try {
      // One after another: each changes what the next may still cover.
      for (const { id, monto } of parts) {
        await covering.mutateAsync({
          id: pago.id,
          body: toDisbursementBody({ metodo, sessionId: id, importeCentavos: monto }),
          paidBefore,
        });
        sent++;
      }
      const done = isCash
        ? parts.length > 1
          ? `Salidas registradas en ${parts.length} cortes`
          : 'Salida registrada en el corte'
        : 'Transferencia registrada';
      toast.success(done, { description: `${name} · ${period}` });
      onOpenChange(false);
    } catch (error) {
      const message = messageForUser(error, NOT_SENT);
      // Only an answer that settles the attempt releases the frozen figures. After a lost answer
      // they stay, so that a new submit computes the same parts, finds the same keys and can't pay
      // twice.
      if (error instanceof ErrorDelServidor && error.settlesAttempts) setBasis(null);
      // With nothing confirmed the dialog stays open, so the same amount and cuts can be submitted
      // again.
      if (sent === 0) setFailure(message);
      else {
        // If the second of three parts fails, this says 1 of 3. The dialog then closes, because
        // its amount and its paid total no longer match what is booked; the next opening starts
        // from the new pending amount. The final full stop of the message is cut, as the text adds
        // its own.
        toast.warning(`Se registró la salida de ${sent} de ${parts.length} cortes; el resto no`, {
          description: `${message.replace(/\.$/, '')}. Revisa lo pendiente y vuelve a «Cubrir» para lo que falte.`,
          duration: 15_000,
        });
        onOpenChange(false);
      }
    } finally {
      setSending(false);
    }
  }

  const suffix = amount !== null && amount > 0 ? ` de ${formatMoney(fromCents(amount))}` : '';
  const submitLabel = isCash
    ? `Registrar salida${suffix}${parts.length > 1 ? ` (${parts.length} cortes)` : ''}`
    : `Registrar transferencia${suffix}`;

  return (
    <GuardedDialog open={open} mustStay={isSending} edits={{ amount, ticked }} onOpenChange={onOpenChange}>
      <DialogContent>
        <form
          noValidate
          className="contents"
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and reload the page.
            event.preventDefault();
            void send();
          }}
        >
          <DialogHeader>
            <DialogTitle>{isCash ? 'Cubrir con efectivo de otro corte' : 'Cubrir por transferencia'}</DialogTitle>
            <DialogDescription>
              {name} · {period} · pendiente{' '}
              <b className="text-main">
                <SensitiveValue figure={AMOUNTS}>{formatMoney(pago.pendiente)}</SensitiveValue>
              </b>
            </DialogDescription>
          </DialogHeader>
          {isCash && (
            <fieldset disabled={isSending} className="flex min-w-0 flex-col">
              <legend className="mb-1.5 font-medium">¿De qué cortes salió el dinero?</legend>
              <div className="flex max-h-44 flex-col gap-1.5 overflow-y-auto">
                <DataView read={read} isEmpty={(list) => list.length === 0} empty={<NoCuts />}>
                  {(list) =>
                    list.map((cut) => (
                      <CutRow
                        key={cut.id}
                        cut={cut}
                        zone={zone}
                        part={partOf(cut.id)}
                        isChosen={ticked.includes(cut.id)}
                        disabled={isSending}
                        onToggle={() => {
                          // A newly ticked cut goes to the end. Unticking and ticking one again
                          // therefore makes it the last to give money, which can change the parts
                          // of all the others.
                          setTicked(
                            ticked.includes(cut.id) ? ticked.filter((id) => id !== cut.id) : [...ticked, cut.id],
                          );
                          // Another choice of cuts is another request, so it is computed from the
                          // current figures.
                          setBasis(null);
                        }}
                      />
                    ))
                  }
                </DataView>
              </div>
            </fieldset>
          )}
          <Field
            label={isCash ? 'Monto que salió de los cortes' : 'Monto transferido'}
            mark="required"
            hint={
              isCash &&
              'Si un corte no alcanza, elige otro más: cada uno da lo que tiene, en el orden en que los elijas.'
            }
            error={shownProblem ?? failure}
          >
            <MoneyInput
              value={amount}
              disabled={isSending}
              onChange={(cents) => {
                setAmount(cents);
                // The last failure belongs to the previous amount, and it would show again as soon
                // as the new one has no problem of its own.
                setFailure(null);
                setBasis(null);
              }}
            />
          </Field>
          {signed.length > 0 && (
            <Alert kind="warning">
              <p>
                Se registra en{' '}
                {signed
                  .map(
                    (cut) => `el corte de ${cut.cashierName ?? 'ese turno'} del ${formatDayMonth(cut.closedAt, zone)}`,
                  )
                  .join(' y en ')}{' '}
                como <b>«Ajuste posterior al cierre · Resto del sueldo de {pago.employeeName ?? 'el empleado'}»</b>. La
                firma no cambia: el ajuste explica por qué ese dinero ya no está en el sobre.
              </p>
              <p className="mt-1.5">
                Elige el corte del que de verdad salió el dinero. Si ese efectivo se quedó en el cajón como fondo del
                turno siguiente, cúbrelo desde el turno abierto: desde el firmado se contaría dos veces y el siguiente
                corte cerraría con faltante.
              </p>
            </Alert>
          )}
          {amount !== null && (
            <p className="text-right text-secondary">
              Pendiente después{' '}
              <b className="text-main tabular-nums">
                <SensitiveValue figure={AMOUNTS}>
                  {formatMoney(fromCents(maxCents(0, pending - amount)))}
                </SensitiveValue>
              </b>
            </p>
          )}
          <DialogFooter hint={covering.blocked && covering.reason}>
            <DialogCancel disabled={isSending} />
            <Button
              type="submit"
              isLoading={isSending}
              disabled={verdict !== null || covering.blocked}
              title={covering.blocked ? covering.reason : undefined}
            >
              {isSending ? 'Registrando…' : submitLabel}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </GuardedDialog>
  );
}

const NoCuts = () => (
  <p className="text-secondary">
    No hay cortes en esta computadora: bajan con el permiso de cortes o finanzas. Cubre por transferencia o pídeselo a
    quien los vea.
  </p>
);

interface CutRowProps {
  cut: CashCutToCover;
  zone: string;
  /**
   * Undefined while the cut gives nothing, also when it is ticked but the cuts before it already
   * cover the amount.
   */
  part: Cents | undefined;
  isChosen: boolean;
  disabled: boolean;
  onToggle: () => void;
}

/**
 * Needs an entry for each color that the badge of a cut can have, because the row looks its tone
 * up here.
 */
const STATE_TONES = { default: 'off', orange: 'warning', green: 'ok' } as const;

/**
 * The row is a label, so a click anywhere on it toggles the checkbox. An open cut shows when it
 * was opened and a closed one when it was signed, both in the gym's time zone.
 */
function CutRow({ cut, zone, part, isChosen, disabled, onToggle }: CutRowProps) {
  const { label, color } = cashCutStateBadge(cut);
  return (
    <label
      className={mergeClassNames(
        'flex items-center gap-3 rounded-control border border-line px-3 py-2 hover:bg-hovered',
        isChosen && 'border-accent-tone/60 bg-accent-soft',
      )}
    >
      <Checkbox checked={isChosen} disabled={disabled} onCheckedChange={onToggle} />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium">{cashCutLabel(cut)}</span>
        <span className="text-sm text-secondary">
          {cut.closedAt
            ? `Firmado ${formatDayMonthTime(cut.closedAt, zone)} · contado`
            : `Abierto ${formatDayMonthTime(cut.openedAt, zone)} · en el cajón`}
        </span>
      </span>
      <Status tone={STATE_TONES[color]}>{label}</Status>
      <span className="text-right tabular-nums">
        <SensitiveValue figure="sales.day_sales.expected_cash">
          {formatMoney(cut.disponible)}
          {isChosen && part !== undefined && (
            <span className="block text-sm text-secondary">sale {formatMoney(fromCents(part))}</span>
          )}
        </SensitiveValue>
      </span>
    </label>
  );
}
