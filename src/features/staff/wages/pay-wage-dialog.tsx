/** Pays an employee's wage in cash from the open drawer, then offers its receipt. */
import { type RefObject, useRef, useState } from 'react';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { FORM_DIALOG_CLASS, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { GuardedDialog } from '@/common/ui/forms/guarded-dialog';
import { DialogCancel, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';
import { PayWageForm } from './pay-wage-form';
import { usePayWageFromDrawer } from './use-wage-payment';
import { type WagePaidSummary, WagePaidReceipt } from './wage-paid-receipt';
import { useCashPayableEmployees } from './wage-reads';

interface PayWageDialogProps {
  employeeId: string;
  /** Another one for each opening, which starts with an empty form. */
  opening: number;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

interface BodyProps {
  employeeId: string;
  pago: ReturnType<typeof usePayWageFromDrawer>;
  panel: RefObject<HTMLDivElement | null>;
  onClose: () => void;
}

function PayWageDialogBody({ employeeId, pago, panel, onClose }: BodyProps) {
  const [hecho, setHecho] = useState<WagePaidSummary | null>(null);
  const seesAmounts = useFigure('reception.payroll_payout_amounts') === 'show';
  const { data, error } = useCashPayableEmployees();
  const empleado = data?.find(({ id }) => id === employeeId);

  if (hecho) return <WagePaidReceipt hecho={hecho} onClose={onClose} />;
  if (seesAmounts && empleado)
    return (
      <PayWageForm
        // At midnight the period gets another day, and an amount typed before was not agreed for it.
        key={empleado.periodo.periodEnd}
        empleado={empleado}
        pago={pago}
        onPagado={(payment) => {
          // The pay button, which had the focus, goes away with the form.
          panel.current?.focus();
          setHecho(payment);
        }}
      />
    );
  return (
    <>
      <div className="px-6 pb-5">
        {!seesAmounts ? (
          'No tienes acceso a los importes de los sueldos.'
        ) : error ? (
          'No se pudo leer el empleado en este equipo. Cierra y vuelve a intentarlo.'
        ) : data ? (
          'Este empleado ya no está entre los que se pagan desde caja.'
        ) : (
          <LoadingSpinner text="Calculando el sugerido…" />
        )}
      </div>
      <DialogFooter>
        <DialogCancel>Cerrar</DialogCancel>
      </DialogFooter>
    </>
  );
}

export function PayWageDialog({ employeeId, opening, open, onOpenChange }: PayWageDialogProps) {
  const pago = usePayWageFromDrawer();
  const panel = useRef<HTMLDivElement>(null);
  return (
    <GuardedDialog open={open} mustStay={pago.isPending} onOpenChange={onOpenChange}>
      {/* The amount is filled in already: with the focus in it, a second Enter would pay before anyone has read it. */}
      <DialogContent ref={panel} initialFocus={panel} className={FORM_DIALOG_CLASS}>
        <FormDialogHeader title="Pagar sueldo" description="Sale en efectivo del cajón de tu turno." />
        <PayWageDialogBody
          key={opening}
          employeeId={employeeId}
          pago={pago}
          panel={panel}
          onClose={() => onOpenChange(false)}
        />
      </DialogContent>
    </GuardedDialog>
  );
}
