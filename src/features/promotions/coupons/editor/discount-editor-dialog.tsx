/** Creates a promotion or a coupon, or changes one. */
import { useController } from 'react-hook-form';
import { messageForUser } from '@/common/async/action-error';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { countOf } from '@/common/text/counts';
import { badgeVariants } from '@/common/ui/display/badge';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { changedValues } from '@/common/ui/forms/changed-values';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useStoredForm } from '@/common/ui/forms/use-stored-form';
import type { DiscountRecord } from '@main/powersync/tables/row-types';
import { schemaChecking } from '../public/offer-forms';
import { useCreateDiscount, useUpdateDiscount } from '../use-discounts';
import {
  BirthdaySection,
  HoursSection,
  PurchaseRangeSection,
  SenioritySection,
  UsageSection,
} from './condition-sections';
import { discountCreateBody, discountUpdateBody } from './discount-bodies';
import { type DiscountForm, discountFormOf, validateDiscountForm } from './discount-form';
import { EligibilitySection } from './eligibility-section';
import type { SectionProps } from './section-props';
import { AppliesToSection, GeneralSection, ValiditySection, ValueSection } from './terms-sections';

/**
 * The two records have different jobs: rule decides between creating and editing, and current
 * supplies the latest values to fill in and compare with.
 */
interface DiscountEditorDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** As it was when the dialog opened; null for a new one. */
  rule: DiscountRecord | null;
  /** As it is now; undefined once it was deleted. */
  current: DiscountRecord | undefined;
}

/**
 * Built once for the module, so renders share the same schema object.
 */
const schema = schemaChecking(validateDiscountForm);

/** Mount it anew for each opening. */
export function DiscountEditorDialog({ open, onOpenChange, rule, current }: DiscountEditorDialogProps) {
  const [today, zone] = [useTodayDateString(), useGymTimeZone()];
  // The live record comes first, so that changes are measured against what is stored now. If it
  // was deleted meanwhile, the record from the opening stands in, and with neither the form gets
  // the defaults of a new discount.
  const stored = discountFormOf(current ?? rule, today, zone);
  const form = useStoredForm(schema, stored);
  const creation = useCreateDiscount();
  const update = useUpdateDiscount();
  // Taken from the record at the opening, so the locks and the warning don't change while the
  // dialog is open.
  const uses = rule?.currentUsageCount ?? 0;
  // One set of props for all the sections and the pill, so they work on the same form and agree on
  // what is locked.
  const section = { form, isExisting: rule !== null, isUsed: uses > 0 };

  // Resolves to true or false instead of throwing. An update passes both the typed and the stored
  // form through discountUpdateBody, so they are compared in the server's shape: a description of
  // blanks and an empty one both become null and don't count as a change. A creation sends its
  // whole body.
  async function save(values: DiscountForm) {
    try {
      if (rule)
        await update.mutateAsync({
          id: rule.id,
          body: changedValues(
            discountUpdateBody(values),
            discountUpdateBody(stored),
            'name',
            'validFrom',
            'validUntil',
          ),
        });
      else await creation.mutateAsync(discountCreateBody(values));
    } catch (error) {
      // The error ends here as a toast, and false tells the caller that nothing was confirmed as
      // saved.
      toast.error(messageForUser(error, 'Error al guardar descuento'));
      return false;
    }
    // Placed after the try block, so it is reached when the awaited mutation succeeded and not
    // after a failure.
    toast.success(rule ? 'Descuento actualizado exitosamente' : 'Descuento creado exitosamente');
    return true;
  }

  // The sections are rendered in the order of the numbers in their headings, so moving one means
  // renumbering. The warning about use is shown from the first use on.
  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      size="wide"
      title={
        <span className="flex items-center gap-3">
          {rule ? 'Editar Descuento' : 'Nuevo Descuento'}
          <ActivePill {...section} />
        </span>
      }
      description={rule ? 'Modifica los datos del descuento o cupón' : 'Crea un nuevo descuento o cupón promocional'}
      submitLabel={rule ? 'Guardar Cambios' : 'Crear Descuento'}
      disabledReason={creation.reason}
      onSubmit={save}
    >
      {uses > 0 && (
        <Alert
          kind="warning"
          title={`Cupón utilizado (${countOf(uses, 'vez', 'veces')})`}
          className="col-span-full mb-2"
        >
          Los valores críticos del descuento no pueden modificarse porque el cupón ya ha sido utilizado.
        </Alert>
      )}
      <GeneralSection {...section} />
      <ValueSection {...section} />
      <ValiditySection {...section} />
      <AppliesToSection {...section} />
      <EligibilitySection {...section} />
      <PurchaseRangeSection {...section} />
      <HoursSection {...section} />
      <BirthdaySection {...section} />
      <SenioritySection {...section} />
      <UsageSection {...section} />
    </FormDialog>
  );
}

/**
 * Shows and toggles the active state from the dialog's title. A click changes the form's value and
 * nothing else; it reaches the server when the form is submitted.
 */
function ActivePill({ form }: SectionProps) {
  // A button has no value of its own to register, so the field is controlled through its value and
  // onChange. It is declared with type "button" so that a click doesn't submit a surrounding form.
  const { value, onChange } = useController({ control: form.control, name: 'isActive' }).field;
  return (
    <button
      type="button"
      aria-pressed={value}
      title={value ? 'Desactivar el descuento' : 'Activar el descuento'}
      disabled={form.isBusy}
      onClick={() => onChange(!value)}
      className={badgeVariants({
        color: value ? 'green' : 'default',
        className: 'h-6 px-2.5 font-sans hover:border-current/50',
      })}
    >
      {value ? 'Activo' : 'Inactivo'}
    </button>
  );
}
