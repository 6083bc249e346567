/** Asks how much a phone top-up costs; the top-up itself is made on the provider's terminal. */
import { Smartphone } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import type { Pesos } from '@/common/money/cents';
import { parseTopupAmount, TOPUP_LINE_NAME, TOPUP_MAX_AMOUNT, TOPUP_PRESETS } from '@/common/rules/sales/phone-topups';
import { Button } from '@/common/ui/controls/button';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { FORM_DIALOG_CLASS, FORM_INPUT_CLASS, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { Dialog, DialogCancel, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';

interface PhoneTopupDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  onAdd: (amount: Pesos) => void;
}

export const PhoneTopupDialog = ({ open, onOpenChange, onAdd }: PhoneTopupDialogProps) => (
  <Dialog open={open} onOpenChange={onOpenChange}>
    <DialogContent className={`${FORM_DIALOG_CLASS} w-[440px]`}>
      <TopupForm
        onAdd={(amount) => {
          onAdd(amount);
          onOpenChange(false);
        }}
      />
    </DialogContent>
  </Dialog>
);

/** Lives as long as the dialog is open, so that each opening begins empty. */
function TopupForm({ onAdd }: Pick<PhoneTopupDialogProps, 'onAdd'>) {
  const [text, setText] = useState('');
  const [wasTried, setWasTried] = useState(false);
  const { importe, error } = parseTopupAmount(text);

  const submit = (event: FormEvent) => {
    event.preventDefault();
    setWasTried(true);
    if (importe !== null) onAdd(importe);
  };

  return (
    <form noValidate onSubmit={submit}>
      <FormDialogHeader
        title={
          <span className="flex items-center gap-2">
            <Smartphone aria-hidden className="size-4 text-secondary" />
            {TOPUP_LINE_NAME}
          </span>
        }
        description="Haz la recarga en la terminal de tu proveedor; aquí sólo se registra el cobro."
      />
      <div className="flex flex-col gap-4 px-6 pb-3">
        <div role="group" aria-label="Importes rápidos" className="grid grid-cols-4 gap-2">
          {TOPUP_PRESETS.map((amount) => (
            <Button
              key={amount}
              variant="neutral"
              size="large"
              className="tabular-nums"
              aria-label={`Agregar recarga de $${amount}`}
              onClick={() => onAdd(amount)}
            >
              ${amount}
            </Button>
          ))}
        </div>
        <Field label="Otro importe" error={wasTried && error}>
          <Input
            // Whoever types an amount at once must not press the first button.
            autoFocus
            data-no-codes
            inputMode="decimal"
            autoComplete="off"
            placeholder={`Hasta $${TOPUP_MAX_AMOUNT}`}
            value={text}
            onChange={(event) => setText(event.target.value)}
            className={FORM_INPUT_CLASS}
          />
        </Field>
      </div>
      <DialogFooter>
        <DialogCancel />
        <Button type="submit">Agregar</Button>
      </DialogFooter>
    </form>
  );
}
