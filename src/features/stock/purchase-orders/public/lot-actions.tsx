/** What can be done with a lot that won't sell in time: take its pieces out of the stock, or close it. */
import { PackageMinus, PackageX } from 'lucide-react';
import { z } from 'zod';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import type { ActionKey } from '@/common/access/access-tree';
import { messageForUser } from '@/common/async/action-error';
import { countOf } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { toast } from '@/common/ui/feedback/toast';
import { NumberInput } from '@/common/ui/fields/number-input';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { useResolverLote } from '@/features/inventory/products/public/product-batches';
import { isExpiryLevelActionable, type LotProjection } from '@/features/inventory/projections/public/expiry';
import { stockFailure } from '../adjustment/stock-failure';

/**
 * The dialog works on this copy of the row's values, so the projection's other fields aren't
 * needed to withdraw or close a lot.
 */
type Lot = Pick<LotProjection, 'id' | 'productId' | 'productName' | 'level' | 'remainingQty' | 'productStock'>;

/**
 * Partial on purpose: a level that isn't listed is described as at risk of expiring in the note.
 */
const WITHDRAWAL_CAUSES: Partial<Record<Lot['level'], string>> = {
  vencido: 'caducado',
  'fuera-de-plazo': 'fuera de plazo de venta',
};

/**
 * The note that goes with the adjustment. An expired lot of Leche gives "Retiro de lote caducado
 * (Leche)"; one that is merely at risk gives "Retiro de lote en riesgo de caducar (Leche)".
 */
const notaDeRetiroDeLote = ({ level, productName }: Pick<Lot, 'level' | 'productName'>): string =>
  `Retiro de lote ${WITHDRAWAL_CAUSES[level] ?? 'en riesgo de caducar'} (${productName})`;

export interface AccionesDeLoteProps {
  lot: Lot;
  /** Without one nothing is offered. */
  access?: ActionKey | undefined;
  /** From `useRetiroDeLote`. */
  onRetirar: (lot: Lot) => void;
}

/**
 * Takes access out of the props before passing on the rest, and puts both buttons behind that
 * right. Withdrawing needs a further one, checked inside.
 */
export const AccionesDeLote = ({ access, ...row }: AccionesDeLoteProps) =>
  access && (
    <PermissionGuard access={access}>
      <LotButtons {...row} />
    </PermissionGuard>
  );

/**
 * Withdrawing is offered for actionable levels and to those who may adjust stock; closing needs
 * neither, as it leaves the stock alone.
 */
function LotButtons({ lot, onRetirar }: Omit<AccionesDeLoteProps, 'access'>) {
  const { id, productId, productName } = lot;
  // Belongs to this row: while its lot is being closed both of its buttons are disabled, so it
  // can't be withdrawn at the same time, and the other rows aren't affected.
  const resolving = useResolverLote();

  // Closes the lot without a dialog. It handles its own failure with a toast, because the click
  // discards the promise and nobody else would report it.
  async function close() {
    try {
      await resolving.mutateAsync({
        batch: { id, productId, productName },
        action: { type: 'acknowledge', notes: 'Ya no quedan piezas de este lote' },
      });
      toast.success('Lote cerrado', { description: `${productName}: ya no se tomará en cuenta.` });
    } catch (error) {
      toast.error('No se pudo cerrar el lote', { description: messageForUser(error, 'Intenta de nuevo') });
    }
  }

  const button = { variant: 'neutral', size: 'small', outline: true } as const;
  return (
    <span className="inline-flex shrink-0 gap-1.5">
      {isExpiryLevelActionable(lot.level) && (
        <PermissionGuard accion="ajustarExistencias">
          <Button
            {...button}
            icon={<PackageMinus aria-hidden />}
            disabled={resolving.isPending}
            disabledReason={lot.productStock <= 0 && 'Sin existencias que retirar'}
            title="Retirar del stock (ajuste por caducidad)"
            onClick={() => onRetirar(lot)}
          >
            Retirar
          </Button>
        </PermissionGuard>
      )}
      <Button
        {...button}
        icon={<PackageX aria-hidden />}
        disabled={resolving.isPending}
        title="Cerrar el lote sin tocar el stock (ya no quedan piezas de él)"
        onClick={() => void close()}
      >
        Ya no quedan
      </Button>
    </span>
  );
}

/** For a list of lots. The dialog goes beside the list: the row that opened it may be displaced or leave meanwhile. */
export function useRetiroDeLote() {
  // The subject is the lot as it was at the click, not a live row. A different key mounts a new
  // dialog, whose form starts from that lot's own numbers.
  const { subject, key, show, dialog } = useDialogFor<Lot>();
  return { retirar: show, dialogoDeRetiro: subject && <WithdrawDialog key={key} lot={subject} {...dialog} /> };
}

interface WithdrawDialogProps {
  lot: Lot;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * The range, the label and the proposed quantity all come from the lot received on opening, so
 * they agree with each other even if the stock changes while the dialog is open.
 */
function WithdrawDialog({ lot, open, onOpenChange }: WithdrawDialogProps) {
  const { id, productId, productName, productStock: stock, remainingQty } = lot;
  const resolving = useResolverLote();
  const range = `Debe ser un entero entre 1 y ${stock}`;
  // Null is let through as a type, since the field may be empty, and then refused by the same
  // check as fractions and numbers out of range. With a stock of 0 no quantity passes.
  const schema = z.object({
    quantity: z
      .number()
      .nullable()
      .refine((value) => value !== null && Number.isInteger(value) && value >= 1 && value <= stock, range),
  });
  // Proposes the estimate in whole pieces, no more than the stock and no less than 1. An estimate
  // of 12.7 with 9 in stock gives 12, then 9; one of 0.4 gives 0, then 1. With a stock of 0 it
  // gives 1 as well, which the schema refuses.
  const form = useZodForm(schema, { quantity: Math.max(1, Math.min(Math.floor(remainingQty), stock)) });

  // Success is told in a toast. A failure is thrown to the form's dialog instead, where it is
  // shown next to the quantity so that the user can try again.
  async function withdraw(quantity: number) {
    const batch = { id, productId, productName };
    // May differ from the quantity asked for: if an earlier attempt took 5 pieces and failed to
    // close the lot, a second one that asks for 4 gives back 5. The toast must therefore use this
    // value and not the field's.
    let withdrawn: number | null;
    try {
      withdrawn = await resolving.mutateAsync({
        batch,
        action: { type: 'remove', quantity, notes: notaDeRetiroDeLote(lot) },
      });
    } catch (error) {
      // Translates the error for the dialog. The first text is for a missing connection and the
      // second for other failures; a lost answer gets its own wording, since the stock may have
      // been taken.
      throw stockFailure(
        error,
        'Sin conexión con el servidor. Retirar stock requiere internet; intenta de nuevo al reconectar.',
        'No se pudo retirar el stock',
      );
    }
    // Null means that the number isn't known; the message then says "piezas" without a count
    // instead of repeating the quantity typed.
    toast.success('Stock retirado', {
      description: `Se retiraron ${withdrawn === null ? 'piezas' : countOf(withdrawn, 'pieza', 'piezas')} de ${productName} (ajuste por caducidad).`,
    });
  }

  // The schema has refused null by the time onSubmit runs, which is why the quantity can be
  // asserted there. The field's max is kept at 1 or more so that it doesn't fall below its min
  // when the stock is 0; the schema still has the last word.
  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      size="narrow"
      title="Retirar del stock"
      description={`Se descontarán las piezas del stock de ${productName} con un ajuste por caducidad (queda en el historial de ajustes) y el lote se cerrará.`}
      submitLabel="Retirar"
      busyLabel="Retirando..."
      onSubmit={({ quantity }) => withdraw(quantity!)}
    >
      <FormField
        control={form.control}
        name="quantity"
        label={`Piezas a retirar (se estiman ${remainingQty}; existencia: ${stock})`}
      >
        {(field) => <NumberInput {...field} min={1} max={Math.max(1, stock)} autoFocus />}
      </FormField>
    </FormDialog>
  );
}
