/** Says what a new regime changes and what it leaves alone, before it is saved. */
import { taxRegimeLabel } from '@/common/rules/sales/tax-regime';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { Note } from '@/features/settings/layout/public/settings-cards';
import type { ChosenTax } from './tax-choice';

interface TaxConfirmDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  branchName: string;
  /**
   * The label gets the rate and the factor together, since a rate is kept even when no tax is
   * broken down.
   */
  chosen: ChosenTax;
  /**
   * True when the branch follows the gym until now, so that saving gives it a regime of its own.
   */
  leavesGymRegime: boolean;
  onConfirm: () => void;
}

/**
 * Holds for every save; the line about leaving the gym's regime is added only where it applies.
 */
const CHANGES = [
  'Cómo se reparte cada cobro entre base e impuesto.',
  'Lo que imprime el ticket y lo que suman tus reportes fiscales.',
];

const STAYS = [
  'El precio que paga el socio: sigue siendo el mismo.',
  'Las ventas ya cobradas, que conservan la tasa con la que se cobraron.',
  'Los productos con impuesto propio, que siguen mandando el suyo.',
  'Las demás sucursales.',
];

/**
 * The props that aren't named here, open, onOpenChange and onConfirm, go straight to
 * ConfirmDialog. The extra line is added to a copy, because CHANGES is shared by every render.
 */
export const TaxConfirmDialog = ({ branchName, chosen, leavesGymRegime, ...dialog }: TaxConfirmDialogProps) => (
  <ConfirmDialog
    {...dialog}
    title={`¿Guardar el impuesto de ${branchName}?`}
    description={
      <>
        A partir de ahora esta sucursal cobra <strong>{taxRegimeLabel(chosen.rate, chosen.factorType)}</strong>. Aplica
        igual en todas sus cajas, no sólo en esta terminal.
      </>
    }
    actionLabel="Guardar impuestos"
  >
    <Note
      title="Cambia"
      points={leavesGymRegime ? [...CHANGES, 'Esta sucursal deja de seguir lo que tiene puesto el gimnasio.'] : CHANGES}
    />
    <Note title="No cambia" points={STAYS} />
  </ConfirmDialog>
);
