/** Asks how much a phone top-up costs; the top-up itself is made on the provider's terminal. */
import { Smartphone } from 'lucide-react';
import { z } from 'zod';
import type { Pesos } from '@/common/money/cents';
import { parseTopupAmount, TOPUP_LINE_NAME, TOPUP_MAX_AMOUNT, TOPUP_PRESETS } from '@/common/rules/sales/phone-topups';
import { Button } from '@/common/ui/controls/button';
import { Input } from '@/common/ui/fields/input';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';

interface PhoneTopupDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  onAdd: (amount: Pesos) => void;
}

/**
 * Text goes in and a number comes out, so `onSubmit` receives an amount that has been parsed:
 * "75.5" arrives as 75.5, while "1,000" is refused with a message under the field.
 */
const schema = z.object({
  amount: z.string().transform((text, context) => {
    const { importe, error } = parseTopupAmount(text);
    if (importe === null) context.addIssue(error);
    // The issue added above is what makes the validation fail. `z.NEVER` only keeps null out of
    // the result's type and doesn't reach `onAdd`.
    return importe ?? z.NEVER;
  }),
});

/**
 * An amount gets out in two ways. A typed one passes through the schema when the form is
 * submitted; a preset goes straight to `onAdd`, since it's a number already.
 */
export function PhoneTopupDialog({ open, onOpenChange, onAdd }: PhoneTopupDialogProps) {
  // Starts with text, because the field edits the schema's input and not its result.
  const form = useZodForm(schema, { amount: '' });

  function addPreset(amount: Pesos) {
    // The buttons still take a key press while the dialog fades out.
    if (!open) return;
    // A preset doesn't submit the form, so it has to close the dialog by itself.
    onAdd(amount);
    onOpenChange(false);
  }

  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      size="narrow"
      title={
        <span className="flex items-center gap-2">
          <Smartphone aria-hidden className="size-4 text-secondary" />
          {TOPUP_LINE_NAME}
        </span>
      }
      description="Haz la recarga en la terminal de tu proveedor; aquí sólo se registra el cobro."
      submitLabel="Agregar"
      onSubmit={({ amount }) => onAdd(amount)}
    >
      <div role="group" aria-label="Importes rápidos" className="mb-2.5 grid grid-cols-4 gap-2">
        {TOPUP_PRESETS.map((amount) => (
          <Button
            key={amount}
            variant="neutral"
            size="large"
            className="tabular-nums"
            aria-label={`Agregar recarga de $${amount}`}
            onClick={() => addPreset(amount)}
          >
            ${amount}
          </Button>
        ))}
      </div>
      <FormField control={form.control} name="amount" label="Otro importe">
        {(field) => (
          <Input
            {...field}
            // A cashier who types an amount at once must not press the first button.
            autoFocus
            data-no-codes
            inputMode="decimal"
            autoComplete="off"
            placeholder={`Hasta $${TOPUP_MAX_AMOUNT}`}
          />
        )}
      </FormField>
    </FormDialog>
  );
}
