/** The fields of an expense, for the dialogs that record and edit one. */
import { ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { useWatch } from 'react-hook-form';
import { useTodayDateString } from '@/common/clock/use-today';
import { MASKED_AMOUNT_TEXT } from '@/common/money/money-display';
import {
  methodNeedsReference,
  PAYMENT_REFERENCE_MAX_LENGTH,
  paymentReferenceLabel,
  paymentReferencePlaceholder,
} from '@/common/rules/expenses/payment-reference';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { Combobox } from '@/common/ui/fields/combobox';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { OptionalMark } from '@/common/ui/fields/label';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import type { ZodForm } from '@/common/ui/forms/use-zod-form';
import { DrawerOwnerAlert } from '@/features/sales/drawer/public/drawer-owner-alert';
import { EXPENSE_NOTICE_TEXTS } from '../public/expense-labels';
import { expenseCategoryOptionsFor, type ExpenseOption, paymentMethodOptionsFor } from '../records/expense-options';
import { CONCEPT_MAX_LENGTH, type ExpenseFormValues, INVOICE_MAX_LENGTH } from './expense-form';

/**
 * Only the form is required, so a dialog passes just what applies to it. The whole object is
 * handed on to PaymentFields and ExtraFields, which pick their own props from it.
 */
interface ExpenseFormFieldsProps {
  form: ZodForm<ExpenseFormValues>;
  /** Also when the expense isn't being scheduled now. */
  showDueDate?: boolean;
  /** Amount, date and method can't be changed. */
  moneyLocked?: boolean;
  /** The cut that the money left is signed, so that the expense can't be cancelled either. */
  isCutClosed?: boolean;
  /**
   * Shows a read-only mask that isn't bound to the form. The real amount keeps its starting value
   * there, so saving doesn't write the mask or change the amount.
   */
  importeOculto?: boolean;
  /** The folio of the purchase order that the expense pays. */
  pagoDePedido?: string;
  /**
   * Read once, on mounting: a later change of this prop neither opens nor closes the section.
   */
  initialExtrasOpen?: boolean;
  /** In place of the general categories. */
  categoriasDeCaja?: readonly ExpenseOption[];
  /** `colleagueOf` the drawer that cash leaves on saving. */
  drawerOwner?: string | null;
}

/**
 * The asterisks it explains are written into the labels by hand, so a label has to follow when a
 * field becomes required or optional.
 */
export const REQUIRED_FIELDS_NOTE = (
  <>
    Los campos marcados con <b>*</b> son obligatorios.
  </>
);

const WIDE = 'col-span-full';

/**
 * Lays out the fields according to the settlement mode and to what is locked. A scheduled expense
 * shows its due date instead of the expense date, and its amount takes the full width; showDueDate
 * by itself adds the due date and keeps the other. The warning about locked money and the notice
 * about an order exclude each other, since the first is skipped for an order.
 */
export function ExpenseFormFields(props: ExpenseFormFieldsProps) {
  const { form, moneyLocked, pagoDePedido, categoriasDeCaja } = props;
  const { control } = form;
  // Watched, not read once, so that the fields change as soon as the user picks another mode.
  const mode = useWatch({ control, name: 'settlementMode' });
  const isScheduled = mode === 'scheduled';
  // Serves as the latest expense date, but only in immediate mode: what is paid now can't carry a
  // future day. In other modes the date has no upper limit.
  const today = useTodayDateString();
  // Tests for undefined, so any text counts as an order. The edit dialog passes "un pedido" while
  // the folio isn't known, and the notice still reads well.
  const isOfOrder = pagoDePedido !== undefined;
  // An order disables the concept and the reference here, but amount, date and method obey
  // moneyLocked alone: whoever passes pagoDePedido has to pass that too, as the edit dialog does.
  // The general categories are built from the form's starting category, not the chosen one, so the
  // list doesn't shift while the user is choosing.
  return (
    <>
      {moneyLocked && !isOfOrder && (
        <Alert kind="warning" className="col-span-full mb-2">
          {props.isCutClosed ? EXPENSE_NOTICE_TEXTS.moneyInClosedCut : EXPENSE_NOTICE_TEXTS.moneyLocked}
        </Alert>
      )}
      {(isScheduled || props.showDueDate) && (
        <FormField
          control={control}
          name="dueDate"
          label="¿Cuándo se espera? *"
          hint="Es solo una estimación: no sale dinero hasta que lo cierres, y el gasto se aplicará al corte del día en que realmente se pague."
          className={WIDE}
        >
          {(field) => <Input {...field} type="date" title="Fecha prevista del pago" />}
        </FormField>
      )}
      <FormField control={control} name="concept" label="Concepto *" className={WIDE}>
        {(field) => (
          <Input
            {...field}
            autoFocus
            disabled={isOfOrder}
            maxLength={CONCEPT_MAX_LENGTH}
            placeholder="Ej. Reparación de caminadora 3"
          />
        )}
      </FormField>
      {props.importeOculto ? (
        <Field label="Importe *">
          <Input readOnly aria-label="Importe oculto" value={MASKED_AMOUNT_TEXT} className="text-right" />
        </Field>
      ) : (
        <FormField control={control} name="amount" label="Importe *" className={isScheduled ? WIDE : undefined}>
          {(field) => <MoneyInput {...field} signed disabled={moneyLocked} />}
        </FormField>
      )}
      {!isScheduled && (
        <FormField
          control={control}
          name="date"
          label="Fecha del gasto *"
          hint="Define en qué corte aparece. No cambia al pagarlo."
        >
          {(field) => (
            <Input {...field} type="date" max={mode === 'immediate' ? today : undefined} disabled={moneyLocked} />
          )}
        </FormField>
      )}
      <FormField
        control={control}
        name="category"
        label={categoriasDeCaja ? 'Categoría de caja *' : 'Categoría *'}
        hint={categoriasDeCaja && 'Salió de la caja: ésta es la que lo nombra en todas las pantallas.'}
      >
        {(field) => (
          <Combobox
            {...field}
            options={categoriasDeCaja ?? expenseCategoryOptionsFor(form.formState.defaultValues?.category)}
            placeholder="Seleccionar categoría"
            searchPlaceholder="Buscar categoría…"
            emptyMessage="Ninguna categoría coincide."
          />
        )}
      </FormField>
      <PaymentFields {...props} />
      {isOfOrder && (
        <Alert className="col-span-full mb-2">
          Es un pago del pedido {pagoDePedido}: el importe, la fecha, la forma de pago y la referencia se cambian desde
          el pedido. El concepto lo pone el pedido: dice qué se pagó.
        </Alert>
      )}
      <FormField control={control} name="receivedBy" label="Recibido por" optional className={WIDE}>
        {(field) => <Input {...field} placeholder="Quién recibió el dinero" />}
      </FormField>
      <ExtraFields {...props} />
    </>
  );
}

/**
 * The method is required just for an expense paid now. The label follows the mode: "Método
 * previsto" when scheduled, "Método de pago *" when immediate, and otherwise the same without the
 * asterisk and marked optional.
 */
function PaymentFields({ form, moneyLocked, pagoDePedido, drawerOwner = null }: ExpenseFormFieldsProps) {
  const { control } = form;
  // The values come back in the order of the names. A change in either one renders these fields
  // again, which updates the hint, the options and the reference.
  const [mode, method] = useWatch({ control, name: ['settlementMode', 'paymentMethod'] });
  const isPaidNow = mode === 'immediate';
  // Ends up as a text or a falsy value, which means no hint. Scheduled gives the first text
  // whatever the method; immediate gives the second only for a method that takes a reference, as
  // that money leaves the account and not the drawer.
  const hint =
    mode === 'scheduled'
      ? 'Podrás cambiarlo al registrar la salida.'
      : isPaidNow &&
        methodNeedsReference(method) &&
        'Sale de la cuenta del gimnasio, no de la caja: no cambia el efectivo del corte.';
  // onChange is taken out of the field because the select reports through onValueChange. The
  // field's own disabled flag is joined with moneyLocked, since the later prop would otherwise
  // replace it. The notice about the drawer's owner appears just for cash paid now, when saving
  // takes money out of it.
  return (
    <>
      <FormField
        control={control}
        name="paymentMethod"
        label={mode === 'scheduled' ? 'Método previsto' : `Método de pago${isPaidNow ? ' *' : ''}`}
        optional={!isPaidNow}
        hint={hint}
      >
        {({ onChange, ...field }) => (
          <SelectField
            {...field}
            disabled={field.disabled || moneyLocked}
            placeholder="Seleccionar"
            onValueChange={(chosen) => {
              // A reference belongs to the method it was typed for. Without this it would stay in
              // the form after a switch to a method that shows no reference field, where the user
              // couldn't see or clear it. Choosing the same method again keeps what was typed.
              if (chosen !== method) form.setValue('paymentReference', '');
              onChange(chosen);
            }}
          >
            {paymentMethodOptionsFor({ movesCash: isPaidNow, valorActual: method }).map(({ value, label }) => (
              <SelectItem key={value} value={value}>
                {label}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
      {isPaidNow && method === 'CASH' && <DrawerOwnerAlert owner={drawerOwner} money="leaves" />}
      {methodNeedsReference(method) && (
        <FormField
          control={control}
          name="paymentReference"
          label={paymentReferenceLabel(method)}
          optional
          className={WIDE}
        >
          {(field) => (
            <Input
              {...field}
              disabled={pagoDePedido !== undefined}
              maxLength={PAYMENT_REFERENCE_MAX_LENGTH}
              placeholder={paymentReferencePlaceholder(method)}
            />
          )}
        </FormField>
      )}
    </>
  );
}

/**
 * Keeps the invoice number and the comments folded away until they are wanted. The mark for
 * optional fields stands once, on the button, so the two labels inside go without it.
 */
function ExtraFields({ form: { control }, initialExtrasOpen = false }: ExpenseFormFieldsProps) {
  // Starts open when the edit dialog finds an invoice number or comments, so that existing data
  // isn't hidden behind the button.
  const [isOpen, setOpen] = useState(initialExtrasOpen);
  // The invoice field takes the focus only in a section that began folded, where the user's click
  // brought it up. In one open from the start it would compete with the concept, which asks for
  // the focus as the dialog opens.
  return (
    <>
      <Button
        variant="neutral"
        text
        size="small"
        aria-expanded={isOpen}
        icon={<ChevronRight aria-hidden className={isOpen ? 'rotate-90' : undefined} />}
        className="col-span-full -mt-2 mb-1 -ml-2.5 justify-self-start text-main"
        onClick={() => setOpen(!isOpen)}
      >
        <span>
          Factura y comentarios
          <OptionalMark />
        </span>
      </Button>
      {isOpen && (
        <>
          <FormField control={control} name="invoiceNumber" label="N° de factura" className={WIDE}>
            {(field) => (
              <Input {...field} autoFocus={!initialExtrasOpen} maxLength={INVOICE_MAX_LENGTH} placeholder="A-000123" />
            )}
          </FormField>
          <FormField control={control} name="comments" label="Comentarios" className={WIDE}>
            {(field) => <Textarea {...field} rows={3} placeholder="Cualquier detalle que convenga dejar por escrito" />}
          </FormField>
        </>
      )}
    </>
  );
}
