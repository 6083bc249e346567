/** Pays one employee what attendance says, or another amount with its reason. */
import { type FormEvent, type ReactNode, useMemo, useState } from 'react';
import { SensitiveValue } from '@/common/access-guards/sensitive-value';
import { messageForUser } from '@/common/async/action-error';
import { type Cents, fromCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { MAX_ADJUSTMENT_REASON_LENGTH } from '@/common/rules/payroll/day-adjustments';
import {
  formatMinutesAsHours,
  formatShortDate,
  MAX_DIFFERENCE_REASON_LENGTH,
  neverOfferedText,
} from '@/common/rules/payroll/wage-rules';
import { freezeSchedules, payRulesFromConfig } from '@/common/rules/payroll/wage-suggestion';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { Button } from '@/common/ui/controls/button';
import { Fact, Facts as AllFacts } from '@/common/ui/display/facts';
import { Alert } from '@/common/ui/feedback/alert';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { Textarea } from '@/common/ui/fields/textarea';
import { DialogCancel, DialogFooter } from '@/common/ui/overlays/dialog';
import { useEfectivoDelCajon } from '@/features/sales/drawer/public/drawer-sufficiency';
import { useAttendanceConfig } from '@/features/staff/attendance/public/use-attendance-config';
import { AdjustmentCandidateItem } from './adjustment-candidate-item';
import { useWageForm, type WageForm } from './use-wage-form';
import { PagoDeSueldoRechazado, type usePayWageFromDrawer } from './use-wage-payment';
import type { EmployeeWageFigures, WagePayableEmployee } from './wage-figures';
import type { WagePaidSummary } from './wage-paid-receipt';
import { useWageFigures } from './wage-reads';

/**
 * Takes Cents. The monthly salary and the hourly rate are already in whole money units and go
 * straight to formatMoney, so passing them through here would show them a hundred times too small.
 */
const money = (cents: Cents) => formatMoney(fromCents(cents));
const listOfDays = (days: readonly string[]) => days.map((day) => formatShortDate(day)).join(', ');

/** The amount to pay must be in sight on a low screen. */
const Facts = ({ children }: { children: ReactNode }) => <AllFacts className="*:min-h-7 *:py-0.5">{children}</AllFacts>;

/**
 * Shows its children only as far as the payout amounts figure allows. PayWageDialogBody checks the
 * same figure before it mounts the form, so both must keep naming the same one.
 */
const Wage = ({ children }: { children: ReactNode }) => (
  <SensitiveValue figure="reception.payroll_payout_amounts">{children}</SensitiveValue>
);

/**
 * Shared by the three sections that need computed figures. PayWageForm builds it only once cuentas
 * exists, so none of them has to handle figures that are still loading.
 */
interface FiguresProps {
  empleado: WagePayableEmployee;
  cuentas: EmployeeWageFigures;
  form: WageForm;
  /**
   * True while the payment is being sent, so that the choices on the screen stay the ones that
   * were submitted.
   */
  disabled: boolean;
}

/**
 * Lists how the suggestion came about and offers the overtime apart from it. Ticking the box
 * changes no figure here directly: it goes through extra.set, and useWageForm then works out a new
 * amount and reason.
 */
function Calculation({ empleado, cuentas, form, disabled }: FiguresProps) {
  const { sugerido, tarifa } = cuentas;
  // There can be figures without a suggestion; the sections below and the amount field are still
  // rendered then.
  if (!sugerido) return null;
  // Read from the form and not from sugerido, because only the form adds whether overtime is
  // ticked (incluido) and whether the amount still covers it (cubierto). With the box ticked but a
  // lower amount typed, the line says authorised while the paid hours leave the overtime out.
  const { extra } = form;
  const overtime = formatMinutesAsHours(extra.minutos);
  return (
    <>
      <Facts>
        <Fact name="Sueldo mensual">
          <Wage>{formatMoney(empleado.monthlySalary ?? 0)}</Wage>
        </Fact>
        <Fact name="Tarifa por hora">
          <Wage>{formatMoney(tarifa)}</Wage>
        </Fact>
        <Fact name="Horas checadas">{formatMinutesAsHours(sugerido.minutosChecados)}</Fact>
        <Fact name="Horas pagadas">
          {formatMinutesAsHours(sugerido.minutos)}
          {extra.cubierto && ` +${overtime} extra`}
        </Fact>
        <Fact name={<span className="font-semibold text-main">Sugerido por checadas</span>}>
          <span className="font-semibold">
            <Wage>{money(sugerido.suggestedCents)}</Wage>
          </span>
        </Fact>
        {extra.centavos > 0 && (
          <Fact name={extra.incluido ? 'Tiempo extra autorizado' : 'Tiempo extra sin autorizar'}>
            {overtime} · <Wage>{money(extra.centavos)}</Wage>
          </Fact>
        )}
      </Facts>
      {extra.centavos > 0 && (
        <div>
          <p className="text-sm text-secondary">
            Lo checado de más sobre su horario no entra en el sugerido. Págalo sólo si lo autorizaste.
          </p>
          <LabeledCheckbox
            label="Pagar tiempo extra"
            disabled={disabled}
            checked={extra.incluido}
            onCheckedChange={extra.set}
          />
        </div>
      )}
    </>
  );
}

/** Once a wage is paid, the days before it are not offered again. */
function EarlierDays({ days }: { days: readonly string[] }) {
  // An empty or missing text renders nothing, so no blank warning box appears when there are no
  // such days.
  const text = neverOfferedText(days);
  return text && <Alert kind="warning">{text}</Alert>;
}

/**
 * Names the days whose hours are doubtful and asks for one tick covering both lists. The tick
 * lives in useWageForm, which compares it with exactly these two lists; a further kind of doubtful
 * day has to be added in both places.
 */
function DaysToReview({ cuentas, form, disabled }: FiguresProps) {
  // The defaults cover figures without a suggestion: both lists are then empty and the section
  // disappears.
  const { diasSinSalida = [], diasAutoCerrados = [] } = cuentas.sugerido ?? {};
  if (diasSinSalida.length + diasAutoCerrados.length === 0) return null;
  return (
    <Alert kind="warning">
      {diasSinSalida.length > 0 && (
        <p>
          <b className="font-medium">Jornada sin salida:</b> {listOfDays(diasSinSalida)}. Cuentan 0 h ahora; se pagan
          como ajuste cuando se cierre la jornada. No los sumes a mano.
        </p>
      )}
      {diasAutoCerrados.length > 0 && (
        <p>
          <b className="font-medium">Cerrados por el sistema:</b> {listOfDays(diasAutoCerrados)}. Sus horas son una
          estimación del cierre automático.
        </p>
      )}
      <LabeledCheckbox
        label="Revisé estos días con el empleado"
        disabled={disabled}
        checked={form.revision.checked}
        onCheckedChange={form.revision.set}
      />
      {form.revision.missing && <p className="text-sm text-secondary">{form.revision.missing}</p>}
    </Alert>
  );
}

/**
 * Lets the cashier decide, day by day, about corrections to periods already paid. Each choice goes
 * back through form.choose, and the total in the heading is what those choices add to the
 * proposal.
 */
function Corrections({ cuentas, form, disabled }: FiguresProps) {
  // Overpayments are listed inside the candidates' section, next to the days that might be paid
  // twice, so they show only when there is at least one candidate. The note on periods without a
  // base stands on its own.
  const { sobrepagos, periodosSinBase } = cuentas.ajuste;
  const { candidatos, agreement } = form;
  return (
    <>
      {candidatos.length > 0 && (
        <section aria-label="Ajuste de días ya pagados" className="flex flex-col gap-1">
          <h3 className="flex justify-between gap-4 font-semibold">
            Ajuste de días ya pagados <span className="tabular-nums">+{money(form.importeCents)}</span>
          </h3>
          {candidatos.map(({ candidate, choice }) => (
            <AdjustmentCandidateItem
              key={candidate.entrada.d}
              candidate={candidate}
              choice={choice}
              disabled={disabled}
              onChoice={(next) => form.choose([candidate, next])}
            />
          ))}
          {form.hayDescartes && (
            <Field label="Motivo del acuerdo" mark="required" hint="Lo verá el empleado." {...agreement.note}>
              <Textarea
                rows={2}
                maxLength={MAX_ADJUSTMENT_REASON_LENGTH}
                placeholder="Ej. se lo pagó el dueño aparte el viernes"
                disabled={disabled}
                value={agreement.value}
                onChange={(event) => agreement.set(event.target.value)}
              />
            </Field>
          )}
          {sobrepagos.map(({ payoutId, overpaidCents, motivo }) => (
            <p key={payoutId} className="text-sm text-warning">
              Ese periodo se pagó {money(overpaidCents)} de más{motivo && `: «${motivo}»`}. No pagues dos veces lo
              mismo.
            </p>
          ))}
        </section>
      )}
      {periodosSinBase.length > 0 && (
        <p className="text-sm text-secondary">
          Algún pago anterior no se puede revisar desde caja: si faltó algo, que lo revise el dueño en Nómina.
        </p>
      )}
    </>
  );
}

/** How the amount differs from the proposal, and what becomes of a rest. */
function differenceText({ check, sugeridoConAjuste, importeCents, amount }: WageForm): ReactNode {
  // The result is used as the amount's hint only when the field has no hint of its own, so a note
  // about a missing amount comes first.
  const { pideMotivo, totalCents } = check;
  // Says nothing while no reason is asked for, while there is no valid total or suggestion to
  // compare, or while the amount field shows an error that would contradict this text.
  if (!pideMotivo || totalCents === null || sugeridoConAjuste === null || amount.note.error) return undefined;
  // Measured against the suggestion with the adjustment but without overtime. With 1,000
  // suggested, 50 of adjustment and 900 typed, the difference is -150 and the text reads 150 less
  // than the suggestion with the adjustment.
  const difference = totalCents - sugeridoConAjuste;
  const direction = difference > 0 ? 'más' : 'menos';
  const text = `${money(Math.abs(difference))} ${direction} que el sugerido${importeCents > 0 ? ' con el ajuste' : ''}. Explica el motivo: el dueño lo verá marcado.`;
  // Only paying less leaves a rest that will not be offered again, so paying more gets the text
  // without that warning.
  if (difference > 0) return text;
  return (
    <>
      {text}
      <span className="block text-warning">Todo el periodo contará como pagado: el resto ya no se ofrecerá.</span>
    </>
  );
}

/**
 * Shows what leaves the drawer, what stays pending and what the drawer holds afterwards. With a
 * total of 2,000, cash of 1,500 and 1,500 in the drawer, the rest is 500 and the drawer is left
 * with 0.
 */
function DrawerSplit({ form }: { form: WageForm }) {
  const { check, enCajaCents, veElCajon } = form;
  const { cashCents, restoCents, totalCents } = check;
  // The whole block depends on this permission, the pending rest included, since a shortfall
  // already tells something about the cash in the drawer.
  if (!veElCajon) return null;
  return (
    <>
      {restoCents > 0 && (
        <Alert kind="warning" title="El cajón no alcanza para todo el pago.">
          <Facts>
            <Fact name="Sale de esta caja">{money(cashCents)}</Fact>
            <Fact name={<span className="text-main">Queda pendiente (lo cubre el dueño)</span>}>
              <b className="font-semibold">{money(restoCents)}</b>
            </Fact>
          </Facts>
          El dueño lo verá en «Por revisar» y registrará de dónde salió el resto.
        </Alert>
      )}
      {enCajaCents !== null && (
        <Facts>
          <Fact name="Efectivo en el cajón">
            <SensitiveValue figure="sales.day_sales.expected_cash">{money(enCajaCents)}</SensitiveValue>
          </Fact>
          {totalCents !== null && cashCents > 0 && (
            <Fact name="Queda">
              <SensitiveValue figure="sales.day_sales.expected_cash">{money(enCajaCents - cashCents)}</SensitiveValue>
            </Fact>
          )}
        </Facts>
      )}
    </>
  );
}

/**
 * The parent owns the mutation and the receipt; this form only starts the one and hands over the
 * data for the other.
 */
interface PayWageFormProps {
  empleado: WagePayableEmployee;
  /** Of the dialog, which can't be closed while it runs. */
  pago: ReturnType<typeof usePayWageFromDrawer>;
  /**
   * Called once the payment has been registered. The dialog answers by showing the receipt in
   * place of the form, so nothing in the form may count on running afterwards.
   */
  onPagado: (hecho: WagePaidSummary) => void;
}

/**
 * Joins the reads (figures, drawer, attendance rules) with the cashier's decisions from
 * useWageForm, and sends the result. Amounts are not worked out here: total, cash and rest come
 * from form.check, so the sections, the button, the payment and the receipt share the same
 * numbers.
 */
export function PayWageForm({ empleado, pago, onPagado }: PayWageFormProps) {
  // Keeps the same one-element array while empleado is the same, so useWageFigures is not handed a
  // new list on each keystroke.
  const employees = useMemo(() => [empleado], [empleado]);
  const { data, error } = useWageFigures(employees);
  // Undefined until the figures are computed; the amount field stays disabled and nothing can be
  // sent until then.
  const cuentas = data?.get(empleado.id);
  const { data: config } = useAttendanceConfig();
  const cajon = useEfectivoDelCajon();
  // Being offline does not stop this payment. The flag only brings up the notice and is passed on
  // to the receipt.
  const { blocked: sinRed } = useOnlineOnlyAction();
  const enviando = pago.isPending;
  const form = useWageForm({ empleado, cuentas, error, cajon, enviando });
  // Holds failures that belong to no particular field. Refusals that name a field are kept in
  // useWageForm instead, which places them.
  const [failure, setFailure] = useState<string | null>(null);
  const { check, extra, enCajaCents, veElCajon } = form;
  const { totalCents, cashCents, restoCents } = check;
  const { id, fullName, positionName, periodo } = empleado;
  // One object spread into the three sections, so they cannot end up with different figures or a
  // different disabled state.
  const figures = cuentas && { empleado, cuentas, form, disabled: enviando };

  async function pay(event: FormEvent) {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    const sugerido = cuentas?.sugerido;
    // Repeats the button's condition for a submit event that arrives some other way, and narrows
    // the types: below this line the figures, the suggestion and the total are present.
    if (!form.puedePagar || !cuentas || !sugerido || totalCents === null) return;
    // Messages of the previous attempt are cleared first, so that whatever shows afterwards
    // belongs to this one.
    form.setFieldError(null);
    setFailure(null);
    const { periodStart, periodEnd } = periodo;
    try {
      // Along with the amounts goes what they were based on: rate, pay rules, schedules and day
      // basis. A new input to the suggestion would have to be sent here too, or the stored payment
      // could no longer be explained by its own data. The reason is sent only when the check asks
      // for one, even if text is left in the field.
      const { payoutId, paidAt } = await pago.mutateAsync({
        sessionId: cajon.sessionId,
        employeeId: id,
        employeeName: fullName,
        periodStart,
        periodEnd,
        totalCents,
        cashCents,
        suggestedCents: sugerido.suggestedCents,
        hourlyRate: cuentas.tarifa,
        payRules: payRulesFromConfig(config),
        horarios: freezeSchedules(cuentas.horarios),
        dayBasis: sugerido.dayBasis,
        adjustments: form.entradas,
        differenceReason: check.pideMotivo ? form.reason.value.trim() : null,
      });
      // These values are those of the render in which the form was submitted, so the receipt
      // matches what was sent even if the reads have changed since. Overtime minutes count only
      // while the amount covers them: 2,400 worked plus 120 extra gives 2,520, or 2,400 if a lower
      // amount was typed. What is left in the drawer is null when the user may not see it or it is
      // unknown.
      onPagado({
        payoutId,
        paidAt,
        employeeName: fullName,
        positionName,
        periodStart,
        periodEnd,
        minutos: sugerido.minutos + (extra.cubierto ? extra.minutos : 0),
        totalCents,
        cashCents,
        restoCents,
        quedaCents: veElCajon && enCajaCents !== null ? enCajaCents - cashCents : null,
        sinRed,
        duenoDelTurno: cajon.deOtraPersona,
      });
    } catch (caught) {
      // A refusal carries the field it is about, and useWageForm shows it under that field or in
      // the alert line. Anything else becomes a general failure with a fallback text.
      if (caught instanceof PagoDeSueldoRechazado) form.setFieldError({ campo: caught.campo, mensaje: caught.message });
      else setFailure(messageForUser(caught, 'No se pudo registrar el pago en este equipo.'));
    }
  }

  // A shift is open but its cash has not been read yet, and reading has not failed. The blocking
  // text then appears as a quiet hint in the footer and not as a red alert, since it may go away
  // by itself.
  const isWaiting = !cajon.errorDelResumen && cajon.sessionId !== null && enCajaCents === null;
  // What was just paid is no longer payable, which the reads may tell before the payment's own answer.
  const blocking = enviando || !cuentas ? null : form.bloqueo;
  // What holds now comes first: an attempt that seemed to fail may have paid.
  const problem = (!isWaiting && blocking) || form.otherError || failure;
  // The button names the cash amount only when that gives nothing away: if a rest remains, a user
  // who may not see the drawer would learn from it that the cash falls short. That user gets a
  // plain label.
  const showsCash = totalCents !== null && cashCents > 0 && (veElCajon || restoCents === 0);
  // Browser validation is off because the messages come from useWageForm. The problem alert and
  // the footer sit outside the scrolling part, so they stay in sight however long the sections
  // grow.
  return (
    <form noValidate onSubmit={(event) => void pay(event)} className="flex min-h-0 flex-col">
      <div className="flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto px-6 pb-4 *:shrink-0">
        {sinRed && (
          <Alert kind="warning">
            <b className="font-medium">Sin internet.</b> El pago se guarda en esta caja y se envía solo al reconectar.
            El efectivo se descuenta de tu corte en cuanto lo registras.
          </Alert>
        )}
        {cajon.deOtraPersona && (
          <Alert kind="warning">
            El turno abierto es de {cajon.deOtraPersona}: el pago sale de su cajón y aparece en su corte.
          </Alert>
        )}
        <Facts>
          <Fact name="Empleado">
            {fullName}
            {positionName && ` · ${positionName}`}
          </Fact>
          <Fact name="Desde">{formatShortDate(periodo.periodStart, true)}</Fact>
          <Fact name="Hasta (ayer)">{formatShortDate(periodo.periodEnd, true)}</Fact>
        </Facts>
        <p className="text-sm text-secondary">Lo que trabaje hoy entra en su siguiente pago.</p>
        {figures ? (
          <>
            <Calculation {...figures} />
            <EarlierDays days={figures.cuentas.diasSinOfrecer} />
            <DaysToReview {...figures} />
            <Corrections {...figures} />
          </>
        ) : error ? (
          <Alert kind="danger">No se pudo calcular el sugerido con los datos de este equipo.</Alert>
        ) : (
          <LoadingSpinner text="Calculando el sugerido…" className="py-6" />
        )}
        <div>
          <Field
            label="Monto a pagar"
            mark="required"
            {...form.amount.note}
            hint={form.amount.note.hint ?? differenceText(form)}
          >
            <Input
              inputMode="decimal"
              autoComplete="off"
              disabled={!cuentas || enviando}
              value={form.amount.value}
              onChange={(event) => form.amount.set(event.target.value)}
              className="text-right tabular-nums"
            />
          </Field>
          {check.pideMotivo && (
            <Field label="Motivo de la diferencia" mark="required" {...form.reason.note}>
              <Input
                maxLength={MAX_DIFFERENCE_REASON_LENGTH}
                placeholder="Ej. cubrió la clase del sábado 17 (5 h)"
                disabled={enviando}
                value={form.reason.value}
                onChange={(event) => form.reason.set(event.target.value)}
              />
            </Field>
          )}
        </div>
        <DrawerSplit form={form} />
      </div>
      {problem && (
        <Alert
          kind="danger"
          className="mx-6 mb-3 shrink-0"
          action={
            cajon.errorDelResumen && (
              <Button size="small" variant="neutral" onClick={cajon.reintentar}>
                Intentar de nuevo
              </Button>
            )
          }
        >
          {problem}
        </Alert>
      )}
      <DialogFooter hint={isWaiting && blocking}>
        <DialogCancel disabled={enviando} />
        <Button type="submit" isLoading={enviando} disabled={!form.puedePagar}>
          {enviando ? 'Registrando…' : showsCash ? `Pagar ${money(cashCents)} del cajón` : 'Pagar'}
        </Button>
      </DialogFooter>
    </form>
  );
}
