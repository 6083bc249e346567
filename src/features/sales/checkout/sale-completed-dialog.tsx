/** Closes a sale: its folio, its total, its ticket. */
import { Check, LoaderCircle, Printer } from 'lucide-react';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Dialog, DialogContent, DialogFooter, DialogTitle } from '@/common/ui/overlays/dialog';
import { cartMoney } from '@/features/sales/cart/public/cart-money';
import { saleReference } from '@/features/sales/records/public/sale-texts';
import type { SaleSummaryState } from './after-sale';

interface SaleCompletedDialogProps extends SaleSummaryState {
  isPrinting: boolean;
  onClose: () => void;
  /** Tells the cashier how it went, also where it rejects. */
  onPrint: () => Promise<void>;
}

export function SaleCompletedDialog(props: SaleCompletedDialogProps) {
  const { open, sale, total, change, autoPrint, isPrinting, onClose, onPrint } = props;
  const isProvisional = !sale?.folio;
  return (
    <Dialog open={open} onOpenChange={(isOpen) => isOpen || onClose()}>
      <DialogContent className="max-w-sm items-center text-center">
        <span className="flex size-12 items-center justify-center rounded-full bg-success-soft text-success">
          <Check aria-hidden className="size-6" />
        </span>
        <DialogTitle>Venta Completada</DialogTitle>
        <div className="flex flex-col items-center gap-1">
          <p className="flex items-center gap-2 text-secondary">
            {isProvisional ? 'Ref:' : 'Folio:'}
            <Badge color={isProvisional ? 'yellow' : 'default'}>#{sale && saleReference(sale)}</Badge>
          </p>
          {isProvisional && <p className="text-sm text-secondary">Folio pendiente de sincronizar</p>}
        </div>
        <p className="font-display text-3xl font-semibold tabular-nums">{cartMoney(total)}</p>
        {change > 0 && (
          <p className="rounded-control bg-recessed px-4 py-1.5 text-lg font-semibold tabular-nums">
            Cambio {cartMoney(change)}
          </p>
        )}
        <p role="status" className="flex min-h-5 items-center gap-1.5 text-sm text-secondary [&_svg]:size-4">
          {autoPrint === 'running' && (
            <>
              <LoaderCircle aria-hidden className="animate-spin" />
              Imprimiendo ticket...
            </>
          )}
          {autoPrint === 'printed' && (
            <>
              <Check aria-hidden className="text-success" />
              Ticket impreso automáticamente
            </>
          )}
        </p>
        <DialogFooter>
          <Button
            variant="neutral"
            size="large"
            icon={<Printer aria-hidden />}
            isLoading={isPrinting}
            onClick={() => void onPrint().catch(() => {})}
          >
            {isPrinting ? 'Imprimiendo...' : autoPrint === 'printed' ? 'Reimprimir' : 'Imprimir Ticket'}
          </Button>
          <Button size="large" autoFocus onClick={onClose}>
            Continuar
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
