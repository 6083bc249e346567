/** Reads the appointment of a page's address, and says when there is none. */
import { CalendarX } from 'lucide-react';
import type { ReactNode } from 'react';
import { Page } from '@/common/page/page';
import { ROUTES } from '@/common/routing/routes';
import { Button } from '@/common/ui/controls/button';
import { Card } from '@/common/ui/display/card';
import { DataView } from '@/common/ui/feedback/data-view';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import type { Appointment } from '../public/appointment-reads';
import { useAppointment } from '../use-appointments';

export function AppointmentGate({ id, children }: { id: string; children: (appointment: Appointment) => ReactNode }) {
  const read = useAppointment(id);
  if (read.data) return children(read.data);
  return (
    <Page>
      <Card className="p-4">
        <DataView
          read={read}
          what="los datos de la cita"
          loading={<SkeletonLines lines={8} />}
          empty={{
            icon: <CalendarX aria-hidden />,
            title: 'Cita no encontrada',
            description: 'La cita que buscas no existe o ha sido eliminada.',
            action: <Button linkTo={ROUTES.APPOINTMENTS.LIST}>Volver a Citas</Button>,
          }}
        >
          {children}
        </DataView>
      </Card>
    </Page>
  );
}
