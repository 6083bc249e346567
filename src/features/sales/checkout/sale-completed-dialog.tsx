/** Closes a sale: its folio, its total, its ticket. */
import { Check, LoaderCircle, Printer } from 'lucide-react';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Dialog, DialogContent, DialogFooter, DialogTitle } from '@/common/ui/overlays/dialog';
import { UnreadAtFirst } from '@/common/ui/overlays/unread-at-first';
import { cartMoney } from '@/features/sales/cart/public/cart-money';
import { saleReference } from '@/features/sales/records/public/sale-texts';
import type { SaleSummaryState } from './after-sale';

/**
 * Extends the summary's state so that the cart panel can spread `sale.dialog` straight into the
 * component.
 */
interface SaleCompletedDialogProps extends SaleSummaryState {
  isPrinting: boolean;
  onClose: () => void;
  /** Tells the cashier how it went, also where it rejects. */
  onPrint: () => Promise<void>;
}

/**
 * Worn by one figure at a time: the change if there is some, otherwise the total.
 */
const LARGEST_FIGURE = 'font-display text-3xl font-semibold tabular-nums';

/**
 * With a total of 20 and a change of 480, "Total $20.00" stands small above a large "Cambio
 * $480.00", and `UnreadAtFirst` is mounted to hold off a premature dismissal. With no change, the
 * total takes the large figure and that guard is absent. "Continuar" has the focus from the start,
 * so Enter goes on to the next sale. The status paragraph stays mounted while empty: screen
 * readers announce text that appears in it, and its minimum height keeps the buttons from jumping.
 */
export function SaleCompletedDialog(props: SaleCompletedDialogProps) {
  // `onPrint` reports its own failure, so the button swallows the rejection merely to keep it from
  // surfacing as unhandled. `autoPrint` turns the label into "Reimprimir" only once it is
  // "printed".
  const { open, sale, total, change, autoPrint, isPrinting, onClose, onPrint } = props;
  // True for a missing sale as well as for one without a folio. Either gets "Ref:", a yellow badge
  // and the note about syncing; without a sale the badge holds just "#".
  const isProvisional = !sale?.folio;
  return (
    <Dialog open={open} onOpenChange={(isOpen) => isOpen || onClose()}>
      <DialogContent size="narrow" className="items-center text-center">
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
        {/* The change is what the cashier has to act on. */}
        {change > 0 ? (
          <>
            <UnreadAtFirst />
            <p className="text-lg tabular-nums">
              <span className="text-secondary">Total</span> {cartMoney(total)}
            </p>
            <p className="w-full rounded-control bg-recessed px-4 py-2.5 font-medium">
              Cambio <span className={`block ${LARGEST_FIGURE}`}>{cartMoney(change)}</span>
            </p>
          </>
        ) : (
          <p className={LARGEST_FIGURE}>{cartMoney(total)}</p>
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
            icon={<Printer aria-hidden />}
            isLoading={isPrinting}
            onClick={() => void onPrint().catch(() => {})}
          >
            {isPrinting ? 'Imprimiendo...' : autoPrint === 'printed' ? 'Reimprimir' : 'Imprimir Ticket'}
          </Button>
          <Button autoFocus onClick={onClose}>
            Continuar
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
