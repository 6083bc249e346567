/** Reads the appointment of a page's address, and says when there is none. */
import { CalendarX } from 'lucide-react';
import type { ReactNode } from 'react';
import { RecordGate } from '@/common/page/record-gate';
import { ROUTES } from '@/common/routing/routes';
import { Button } from '@/common/ui/controls/button';
import type { Appointment } from '../public/appointment-reads';
import { useAppointment } from '../use-appointments';

interface AppointmentGateProps {
  id: string;
  title: string;
  /** See `RecordGate`. */
  keepsForm?: boolean;
  /**
   * A function and not ready elements, because the content needs an appointment that has already
   * been read.
   */
  children: (appointment: Appointment) => ReactNode;
}

/**
 * The id is taken out for the read and the other props go on to RecordGate. They are spread first,
 * so the fixed props after them win. The hook is called inside the props but without any
 * condition, so it runs on each render, as React requires.
 */
export const AppointmentGate = ({ id, ...props }: AppointmentGateProps) => (
  <RecordGate
    {...props}
    read={useAppointment(id)}
    backTo={ROUTES.APPOINTMENTS.LIST}
    backLabel="Volver a citas"
    what="los datos de la cita"
    empty={{
      icon: <CalendarX aria-hidden />,
      title: 'Cita no encontrada',
      description: 'La cita que buscas no existe o ha sido eliminada.',
      action: <Button linkTo={ROUTES.APPOINTMENTS.LIST}>Volver a Citas</Button>,
    }}
  />
);
