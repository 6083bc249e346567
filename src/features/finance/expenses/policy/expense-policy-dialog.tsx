/** Edits the gym's expense policy: reception's window of scheduled expenses, and the amount from which orders need approval. */
import { useEffectEvent, useLayoutEffect, useState } from 'react';
import { useWatch } from 'react-hook-form';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { messageForUser } from '@/common/async/action-error';
import { formatMoney } from '@/common/money/money-display';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { Input, type InputProps } from '@/common/ui/fields/input';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { InputAffix } from '@/common/ui/forms/sheet-form';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { useExpensePolicy, useSaveExpensePolicy } from '../public/use-expense-policy';
import { DEFAULT_EXPENSE_POLICY, type ExpensePolicySettings, parsePolicyAmount } from './expense-policy';
import {
  differences,
  policySchema,
  type PolicyTexts,
  receptionPreview,
  savedMeanwhileText,
  textsOf,
} from './policy-form';

interface ExpensePolicyDialogProps {
  open: boolean;
  /**
   * The owner holds the open state; the dialog asks for a change through this.
   */
  onOpenChange: (open: boolean) => void;
}

const DEFAULT_DAYS = `${DEFAULT_EXPENSE_POLICY.receptionLookbackDays} y ${DEFAULT_EXPENSE_POLICY.receptionLookaheadDays}`;

/**
 * `opened` drives the dialog: it takes the policy at the first render that is open with a finished
 * read, and returns to null on closing, so that each opening starts from what is saved by then.
 * The fields, the differences that a save writes and the warning about a newer policy all start
 * from it, while `policy` keeps following the replica.
 */
export function ExpensePolicyDialog({ open, onOpenChange }: ExpensePolicyDialogProps) {
  // `policyId` tells a stored row from mere defaults, and so decides between an update and a first
  // insert.
  const { policy, policyId, isLoading, error } = useExpensePolicy();
  const { hasSynced } = useSyncStatus();
  // Guards the threshold alone; the two day counts can be saved without it.
  const mayChangeThreshold = usePermissionGuard({ access: 'finance.expenses.threshold' }).hasAccess;
  const saving = useSaveExpensePolicy();
  const form = useZodForm(policySchema, textsOf(policy));
  // Follows the typing, for the preview and the threshold's hint. The cast is needed because
  // `useWatch` types the fields as possibly missing.
  const texts = useWatch({ control: form.control }) as PolicyTexts;

  // What the fields were filled with. A save writes only what differs from it, so another computer's change stays.
  const [opened, setOpened] = useState<ExpensePolicySettings | null>(null);
  // During a read or after a failed one, `policy` can't be taken for what the gym has saved.
  const isKnown = !isLoading && !error;
  // Setting state during render makes React render again at once, before anything is painted. The
  // `!opened` test ends that loop, and also keeps a later sync from replacing the values that the
  // user started from.
  if (open && isKnown && !opened) setOpened(policy);
  if (!open && opened) setOpened(null);
  // Before the first fill this is `policy` itself, so nothing counts as different.
  const baseline = opened ?? policy;
  // An effect event sees the form of the latest render without being a dependency of the effect
  // below.
  const fillFields = useEffectEvent(() => form.restart());
  // Refills the fields before the browser paints, when `opened` changes and not when `policy`
  // does: a sync must not wipe what is being typed. The button that loads the saved values passes
  // a copy, and that new object is what triggers the refill.
  useLayoutEffect(() => {
    if (opened) fillFields();
  }, [opened]);

  // Gives true after a write, false after a failed one and undefined when there was nothing to
  // write.
  async function save(typed: ExpensePolicySettings) {
    // An update takes only the changed fields: opened with 10, 3 and 2000, and typed as 1, 3 and
    // 2000, it leaves just the 1 day back. A first policy takes all that was typed, so that the
    // new row has both day counts.
    const { purchaseApprovalThreshold, ...days } = policyId ? differences(typed, baseline) : typed;
    // In an update, undefined means unchanged and null means cleared, which has to be written. In
    // a first policy null adds nothing, so it is left out. Without the permission the threshold
    // never enters the input.
    const hasThreshold =
      mayChangeThreshold && (policyId ? purchaseApprovalThreshold !== undefined : purchaseApprovalThreshold !== null);
    // True for any first policy, so untouched defaults can be saved as one.
    const hasDays = Object.keys(days).length > 0;
    if (!hasDays && !hasThreshold) return void toast.info('No cambiaste nada: la configuración sigue igual.');
    try {
      // Keys that have nothing to write are absent instead of null, because a null would clear the
      // stored threshold.
      await saving.mutateAsync({
        input: { ...days, ...(hasThreshold && { purchaseApprovalThreshold }) },
        existingId: policyId,
      });
    } catch (failure) {
      toast.error('No se pudo guardar la configuración', {
        description: messageForUser(failure, 'Inténtalo de nuevo.'),
      });
      return false;
    }
    // `policyId` is still that of the render in which the save began, so a first policy is
    // announced as created even if its row has arrived since. A change of both days and threshold
    // gets the general message.
    if (!policyId) toast.success('Configuración de gastos creada');
    else toast.success(hasDays ? 'Configuración de gastos actualizada' : 'Aprobación de compras actualizada');
    return true;
  }

  // A read that is running or has failed may lack an id too, which doesn't mean that the gym has
  // no policy.
  const hasNoPolicy = isKnown && !policyId;
  // The user's own save also changes the policy, just before the dialog closes.
  const savedDiffers = !form.isBusy && Object.keys(differences(policy, baseline)).length > 0;

  // Saving is disabled while the policy is being read, after a failed read, and when no row was
  // found before the first sync ended. In the last case the gym's row may still be on its way, and
  // an insert would put the defaults in its place.
  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      size="wide"
      title="Configuración de gastos"
      description="Cuánto del calendario de gastos alcanza a ver el mostrador, y desde cuánto un pedido a proveedor espera aprobación."
      submitLabel="Guardar"
      disabledReason={
        (isLoading && 'Leyendo la configuración guardada…') ||
        (error && 'No se pudo leer la configuración guardada.') ||
        (hasNoPolicy && !hasSynced && 'Falta la primera sincronización.')
      }
      onSubmit={save}
    >
      <FormField
        control={form.control}
        name="receptionLookbackDays"
        label="Días hacia atrás"
        hint="Lo ya vencido que sigue apareciendo en la bandeja."
      >
        {(field) => <DaysInput {...field} autoFocus />}
      </FormField>
      <FormField
        control={form.control}
        name="receptionLookaheadDays"
        label="Días hacia adelante"
        hint="Lo que está por vencer y conviene tener a la mano."
      >
        {(field) => <DaysInput {...field} />}
      </FormField>
      <div className="col-span-full flex flex-col gap-3 pb-3">
        <p className="min-h-5 font-medium">{receptionPreview(texts, baseline, policy)}</p>
        {hasNoPolicy && <NoPolicyNotice hasSynced={Boolean(hasSynced)} />}
        {savedDiffers && (
          <Alert
            kind="warning"
            action={
              <Button size="small" text onClick={() => setOpened({ ...policy })}>
                Usar los guardados
              </Button>
            }
          >
            {savedMeanwhileText(policy, baseline)}
          </Alert>
        )}
        <div className="flex flex-col gap-1.5 rounded-control bg-recessed px-3.5 py-2.5 text-sm text-secondary">
          <p>
            La ventana es solo para Recepción: acota su tab de Gastos para que sea una bandeja de trabajo y no el
            calendario del trimestre. Esta pantalla no cambia — en Gestión de Gastos sigues consultando el periodo que
            elijas con el selector de fechas.
          </p>
          <p>
            Acortarla tampoco esconde deuda: un gasto vencido que quede fuera de la ventana lo sigue contando Recepción
            en su aviso, sin importes. Sale de la lista, no de la cuenta.
          </p>
        </div>
      </div>
      <h3 className="col-span-full font-semibold">Aprobación de compras</h3>
      <FormField
        control={form.control}
        name="purchaseApprovalThreshold"
        label="Un pedido a proveedor espera aprobación desde"
        className="col-span-full"
        hint={
          mayChangeThreshold
            ? thresholdHint(texts.purchaseApprovalThreshold)
            : 'Sólo quien administra gastos lo cambia: es quien aprueba los pedidos que lo pasan.'
        }
      >
        {(field) => (
          <div className="relative w-44">
            <InputAffix side="start">$</InputAffix>
            <Input
              {...field}
              disabled={field.disabled || !mayChangeThreshold}
              inputMode="decimal"
              placeholder="Sin aprobación"
              className="pl-7 text-right tabular-nums"
            />
          </div>
        )}
      </FormField>
    </FormDialog>
  );
}

/**
 * `inputMode` merely suggests a keyboard; the schema is what refuses letters, signs and decimals.
 */
const DaysInput = (props: InputProps) => (
  <div className="flex items-center gap-2">
    <Input {...props} inputMode="numeric" className="w-24 text-right tabular-nums" />
    <span className="text-secondary">días</span>
  </div>
);

/**
 * Reads the text with the parser that the schema uses, so the hint and the check on saving agree.
 * While typing, "1500,50" shows the parser's error, and "2000" shows what that amount will do.
 */
function thresholdHint(text: string) {
  const amount = parsePolicyAmount(text);
  if (!amount.ok) return <span className="text-warning">{amount.error}</span>;
  // Compared with null because 0 is a real threshold, which gets the sentence below.
  if (amount.valor === null)
    return 'Vacío: ningún pedido espera aprobación. Quien administra gastos siempre envía directo.';
  return `Al guardar, un pedido de ${formatMoney(amount.valor)} o más —o con productos sin costo—, hecho por alguien que no administra gastos, quedará «Por aprobar» y no le llega al proveedor hasta que se apruebe.`;
}

/**
 * Tells apart two reasons for a missing row. After the first sync the gym really has none, and
 * saving creates it; before that, nobody can tell yet, and saving is disabled.
 */
const NoPolicyNotice = ({ hasSynced }: { hasSynced: boolean }) =>
  hasSynced ? (
    <Alert kind="warning" title="Este gimnasio todavía no tiene configuración guardada.">
      Lo que ves son los valores por omisión ({DEFAULT_DAYS}). Al guardar creas la primera, y aplica a todas las cajas.
    </Alert>
  ) : (
    <Alert kind="warning" title="Esta terminal aún no termina su primera sincronización.">
      No se sabe todavía si el gimnasio tiene una configuración guardada, así que lo que ves son los valores por omisión
      ({DEFAULT_DAYS}), no los del gimnasio. Guardar ahora reemplazaría la política real de todas las cajas con estos
      números. «Guardar» espera a que la réplica llegue.
    </Alert>
  );
