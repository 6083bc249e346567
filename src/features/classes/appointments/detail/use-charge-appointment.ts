/** Hands an appointment over to the point of sale, where it is paid. */
import { useLocation } from 'wouter';
import { handOffToPos } from '@/common/pos-hand-off';
import { readRow } from '@/common/replica/read-rows';
import { ROUTES } from '@/common/routing/routes';
import { useGymContext } from '@/common/session/use-gym-context';
import { toast } from '@/common/ui/feedback/toast';
import type { CartItem } from '@/features/sales/cart/public/cart-item';
import { serviceLine } from '@/features/sales/cart/public/service-line';
import { reservationsOnSales } from '@/features/sales/cart/public/sold-reservations';
import { useCartOperations } from '@/features/sales/cart/public/use-pos-cart';
import { recheckLines, visibleLines } from '@/features/sales/cart/public/visible-lines';
import type { Appointment } from '../public/appointment-reads';

/** An appointment of whoever was registered while booking, or joined the gym since, doesn't name their membership. */
async function memberIdOf({ userId, memberId }: Appointment): Promise<string | null> {
  if (memberId) return memberId;
  // Looks for a membership of this user that is not deleted. The unary plus doesn't change the
  // value; in SQLite it keeps an index on deleted_at from being chosen, which leaves the search to
  // user_id.
  const member = await readRow<{ id: string }>(
    'SELECT id FROM members WHERE user_id = ? AND +deleted_at IS NULL LIMIT 1',
    [userId],
  );
  // Null means that the user has no membership, which is no error: the charge goes on with the
  // userId alone.
  return member?.id ?? null;
}

interface Place {
  gymId: string | null;
  branchId: string | null;
}

/**
 * Builds the cart line from the appointment and the tax rate that the cart supplies. Missing names
 * get general ones, so without a service or specialist the line reads "Cita: Consulta -
 * Especialista". A null gymId is passed on, while a missing memberId or branchId leaves its key
 * out altogether.
 */
function lineOf(appointment: Appointment, price: number, taxRate: number, { gymId, branchId }: Place): CartItem {
  const { id, serviceName, specialistName, memberId } = appointment;
  // The spread comes first so that the id and name below win over its own. The id carries the
  // current time and differs from one attempt to the next, so a line is found again by
  // appointmentData.appointmentId, not by its id.
  return {
    ...serviceLine(price, taxRate),
    id: `appointment-${id}-${Date.now()}`,
    name: `Cita: ${serviceName ?? 'Consulta'} - ${specialistName ?? 'Especialista'}`,
    itemType: 'APPOINTMENT',
    branchName: appointment.branchName,
    appointmentData: {
      appointmentId: id,
      specialistId: appointment.specialistId,
      specialistName: specialistName ?? 'Especialista',
      serviceName: serviceName ?? 'Consulta',
      duration: appointment.duration,
      appointmentDate: appointment.date,
      appointmentTime: appointment.startTime,
      clientId: appointment.userId,
      clientName: appointment.clientName || 'Cliente',
      ...(memberId && { memberId }),
      gymId,
      ...(branchId && { branchId }),
    },
  };
}

export function useChargeAppointment() {
  const [, navigate] = useLocation();
  const { gymId, branchId } = useGymContext();
  const { addService } = useCartOperations();

  return async (appointment: Appointment): Promise<void> => {
    const { id, servicePrice, userId, clientName } = appointment;
    // Shared by the two ways to reach the till: the line was already there, or it has just been
    // added. The flag is handed over before navigating, so it is in place when the sales page
    // opens.
    const goToSales = (notice: string) => {
      handOffToPos('pos_silent_entry', '1');
      toast.info(notice);
      navigate(ROUTES.SALES.LIST);
    };

    try {
      // The till no longer has a line that waited too long.
      recheckLines();
      // This comes before the price check, so an appointment already in the cart leads to the till
      // whatever its price is now, and no second line is added.
      if (visibleLines().some(({ appointmentData }) => appointmentData?.appointmentId === id))
        return goToSales('Esta cita ya está en el carrito.');
      // A missing price and a price of 0 both stop here, and the second test covers negative ones.
      if (!servicePrice || servicePrice <= 0) {
        toast.warning(
          'Esta cita no tiene un precio asignado. Por favor, edita la cita para agregar el precio del servicio.',
          { duration: 5000 },
        );
        return;
      }
      // If this read fails, the catch below reports it and nothing is added, so an unknown state
      // is never taken for "not sold".
      if ((await reservationsOnSales([id])).length > 0) {
        toast.warning('Esta cita ya está en una venta.', {
          description: 'Si quedó pendiente de pago, cóbrala desde esa venta. Para cobrarla de nuevo, anúlala primero.',
        });
        return;
      }
      // The till offers a member their discounts.
      const memberId = await memberIdOf(appointment);
      // The line is passed as a function because the tax rate is known only inside addService. If
      // nothing was added, the user stays here and no client is handed over.
      const isAdded = await addService((taxRate) => lineOf(appointment, servicePrice, taxRate, { gymId, branchId }));
      if (!isAdded) return;
      // Done only once the line is in the cart, so a refused line leaves no client preselected for
      // some other sale.
      handOffToPos('pos_preselected_member', {
        memberId,
        userId,
        memberName: clientName || 'Cliente',
        needsMembership: false,
      });
      goToSales('Cita agregada al carrito. Redirigiendo al punto de venta...');
    } catch (error) {
      toast.error((error instanceof Error && error.message) || 'Error al agregar la cita al carrito');
    }
  };
}
