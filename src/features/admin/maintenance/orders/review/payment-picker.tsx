/** The choice of how the work of a technician is paid. */
import type { Pesos } from '@/common/money/cents';
import { MoneyInput, type MoneyInputProps } from '@/common/ui/fields/money-input';
import { FormaDePagoDelCajon } from '@/features/sales/drawer/public/drawer-payment-picker';
import type { EfectivoDelCajon, EstadoDelEfectivo } from '@/features/sales/drawer/public/drawer-sufficiency';
import { UnreadDrawerAlert } from '@/features/sales/drawer/public/unread-drawer-alert';
import type { FormaDePago } from './payment-rules';

const OPCIONES_DE_PAGO_DE_MANTENIMIENTO: Record<FormaDePago, { titulo: string; ayuda: string }> = {
  PENDING: {
    titulo: 'Queda pendiente de aprobación',
    ayuda: 'Se registra el gasto; quien aprueba gastos lo paga después.',
  },
  CASH: {
    titulo: 'Pagado en efectivo de la caja',
    ayuda: 'Sale ahora del cajón de tu turno y aparece en el corte.',
  },
  NONE: { titulo: 'Sin registrar gasto', ayuda: 'El costo queda en la orden; el gasto se captura aparte.' },
};

interface FormaDePagoDeMantenimientoProps {
  formas: readonly FormaDePago[];
  valor: FormaDePago | null;
  onCambio: (forma: FormaDePago) => void;
  cajon: EfectivoDelCajon;
  efectivo: EstadoDelEfectivo;
  importe: Pesos | null;
  disabled: boolean;
}

export const FormaDePagoDeMantenimiento = ({ cajon, ...props }: FormaDePagoDeMantenimientoProps) => (
  <>
    <FormaDePagoDelCajon
      {...props}
      opciones={OPCIONES_DE_PAGO_DE_MANTENIMIENTO}
      formaEfectivo="CASH"
      duenoDelCajon={cajon.deOtraPersona}
    />
    {props.formas.includes('CASH') && <UnreadDrawerAlert {...cajon} />}
  </>
);

/**
 * The dialog opens in this field. Money leaves the drawer only by the button, never by one Enter. It is stopped on `keypress`,
 * so that the window's listeners hear of a `keydown` that nobody has taken.
 */
export const AmountToPay = (props: MoneyInputProps) => (
  <MoneyInput {...props} onKeyPress={(event) => event.key === 'Enter' && event.preventDefault()} />
);
