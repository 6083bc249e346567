/** What can be done with a lot that won't sell in time: take its pieces out of the stock, or close it. */
import { PackageMinus, PackageX } from 'lucide-react';
import { useState } from 'react';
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
import { useResolverLote } from '@/features/inventory/products/public/product-batches';
import { isExpiryLevelActionable, type LotProjection } from '@/features/stock/projections/public/expiry';
import { stockFailure } from '../adjustment/stock-failure';

type Lot = Pick<LotProjection, 'id' | 'productId' | 'productName' | 'level' | 'remainingQty' | 'productStock'>;

const WITHDRAWAL_CAUSES: Partial<Record<Lot['level'], string>> = {
  vencido: 'caducado',
  'fuera-de-plazo': 'fuera de plazo de venta',
};

const notaDeRetiroDeLote = ({ level, productName }: Pick<Lot, 'level' | 'productName'>): string =>
  `Retiro de lote ${WITHDRAWAL_CAUSES[level] ?? 'en riesgo de caducar'} (${productName})`;

interface AccionesDeLoteProps {
  lot: Lot;
  /** Without one nothing is offered. */
  access?: ActionKey | undefined;
}

export const AccionesDeLote = ({ lot, access }: AccionesDeLoteProps) =>
  access && (
    <PermissionGuard access={access}>
      <LotButtons lot={lot} />
    </PermissionGuard>
  );

function LotButtons({ lot }: { lot: Lot }) {
  const { id, productId, productName, productStock } = lot;
  const [isOpen, setIsOpen] = useState(false);
  const resolving = useResolverLote();
  const batch = { id, productId, productName };

  async function close() {
    try {
      await resolving.mutateAsync({
        batch,
        action: { type: 'acknowledge', notes: 'Ya no quedan piezas de este lote' },
      });
      toast.success('Lote cerrado', { description: `${productName}: ya no se tomará en cuenta.` });
    } catch (error) {
      toast.error('No se pudo cerrar el lote', { description: messageForUser(error, 'Intenta de nuevo') });
    }
  }

  async function withdraw(quantity: number) {
    try {
      await resolving.mutateAsync({ batch, action: { type: 'remove', quantity, notes: notaDeRetiroDeLote(lot) } });
    } catch (error) {
      const { message } = stockFailure(
        error,
        'Sin conexión con el servidor. Retirar stock requiere internet; intenta de nuevo al reconectar.',
        'No se pudo retirar el stock',
      );
      // Not in the dialog: if the pieces have left after all, the lot may leave the list, and the dialog with it.
      toast.error('No se pudo retirar el stock', { description: message });
      return false;
    }
    toast.success('Stock retirado', {
      description: `Se retiraron ${countOf(quantity, 'pieza', 'piezas')} de ${productName} (ajuste por caducidad).`,
    });
    return true;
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
            disabledReason={productStock <= 0 && 'Sin existencias que retirar'}
            title="Retirar del stock (ajuste por caducidad)"
            onClick={() => setIsOpen(true)}
          >
            Retirar
          </Button>
          <WithdrawDialog lot={lot} open={isOpen} onOpenChange={setIsOpen} onWithdraw={withdraw} />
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

interface WithdrawDialogProps {
  lot: Lot;
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** False when it failed: the dialog stays open. */
  onWithdraw: (quantity: number) => Promise<boolean>;
}

function WithdrawDialog({ lot, open, onOpenChange, onWithdraw }: WithdrawDialogProps) {
  const { productName, productStock: stock, remainingQty } = lot;
  const range = `Debe ser un entero entre 1 y ${stock}`;
  const schema = z.object({
    quantity: z
      .number()
      .nullable()
      .refine((value) => value !== null && Number.isInteger(value) && value >= 1 && value <= stock, range),
  });
  const form = useZodForm(schema, { quantity: Math.max(1, Math.min(Math.floor(remainingQty), stock)) });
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
      onSubmit={({ quantity }) => onWithdraw(quantity!)}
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
