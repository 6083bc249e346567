/** Gives people places in a class session, on their plan or through the cart, and takes places back. */
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { messageForUser } from '@/common/async/action-error';
import { roundMoney } from '@/common/money/cents';
import { handOffToPos } from '@/common/pos-hand-off';
import { QUERY_KEYS, refreshUnwatched } from '@/common/query-keys';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { priceWithoutTax } from '@/common/rules/sales/tax-regime';
import {
  type ClassEnrollmentInput,
  classEnrollmentsService,
  type MemberClassAccess,
} from '@/common/server/class-enrollments-service';
import { type ServerActionOptions, useServerAction } from '@/common/server/use-server-action';
import { toast } from '@/common/ui/feedback/toast';
import type { SelectedPerson } from '@/features/people/picker/public/user-autocomplete';
import { type CartItem, holdsPlace } from '@/features/sales/cart/public/cart-item';
import { usePosCartStore } from '@/features/sales/cart/public/cart-store';
import { cancelWithLine } from '@/features/sales/cart/public/change-cart';
import { reservationsOnSales } from '@/features/sales/cart/public/sold-reservations';
import { useCartOperations } from '@/features/sales/cart/public/use-pos-cart';
import { recheckLines, visibleLines } from '@/features/sales/cart/public/visible-lines';
import { quotaAfterEnrolling } from './class-access';
import type { ClassEnrollment } from './class-enrollments';
import type { ClassSession } from './public/class-sessions';

const NOT_ENROLLED = 'Error al crear inscripción';

/** What a member's plan still covers. */
const MEMBER_ACCESS = QUERY_KEYS.CLASS_ENROLLMENTS.MEMBER_ACCESS(null, null).slice(0, 1);

const common = {
  invalidate: (cache) => void refreshUnwatched(cache, MEMBER_ACCESS),
} satisfies Partial<ServerActionOptions<never, unknown>>;

const enrollment = {
  ...common,
  key: ({ id }: ClassEnrollmentInput) => `crear:class-enrollment:${id}`,
  failure: NOT_ENROLLED,
  mayHaveHappened: 'la inscripción sí se haya creado',
};

type Participant = Pick<SelectedPerson, 'userId' | 'memberId' | 'name'>;

/**
 * The id of each enrolment that was tried and hasn't succeeded, by session and person. After a lost answer the same id
 * takes no second place, also when the dialog was closed meanwhile.
 */
const attempts = new Map<string, string>();

function attemptFor(session: ClassSession, person: Participant, enrollments: readonly ClassEnrollment[]) {
  const target = `${session.id} ${person.userId}`;
  const known = attempts.get(target);
  const status = enrollments.find(({ id }) => id === known)?.status;
  // A place that was given back since can't be taken again under its id.
  const id = known && status !== 'cancelled' ? known : crypto.randomUUID();
  attempts.set(target, id);
  return {
    /** An attempt without an answer took a place on the plan after all. */
    isEnrolled: status === 'confirmed',
    input: { id, sessionId: session.id, userId: person.userId, memberId: person.memberId ?? null, notes: null },
    done: () => attempts.delete(target),
  };
}

const lineOf = (session: ClassSession, person: Participant, enrollmentId: string, taxRate: number): CartItem => ({
  id: `class-enrollment-${enrollmentId}-${Date.now()}`,
  name: `Clase: ${session.className}`,
  quantity: 1,
  price: session.classPrice,
  total: session.classPrice,
  basePrice: roundMoney(priceWithoutTax(session.classPrice, taxRate)),
  taxRate,
  taxable: true,
  itemType: 'CLASS_ENROLLMENT',
  isDiscountable: true,
  categoryIsDiscountable: true,
  branchName: session.branchName,
  classEnrollmentData: {
    sessionId: session.id,
    sessionDate: session.date,
    sessionTime: session.startTime,
    templateId: session.templateId,
    templateName: session.className,
    instructorId: session.instructorId,
    instructorName: session.instructorName,
    enrollmentId,
    ...(person.memberId && { memberId: person.memberId }),
    userId: person.userId,
    memberName: person.name,
  },
});

/** The plan has paid for the place, and its number of classes left counts it already. */
function confirmEarlier(attempt: { done: () => void }): true {
  attempt.done();
  toast.success('¡Inscripción confirmada!', {
    description: 'El intento anterior sí llegó al servidor: no hay nada que cobrar.',
  });
  return true;
}

export function useEnrollment(session: ClassSession, enrollments: readonly ClassEnrollment[], onClose: () => void) {
  const cache = useQueryClient();
  const navigate = useAppNavigate();
  const { addService } = useCartOperations();
  const createPending = useServerAction({
    ...enrollment,
    send: (input: ClassEnrollmentInput, key) => classEnrollmentsService.create(input, key),
  });
  const createCovered = useServerAction({
    ...enrollment,
    send: (input: ClassEnrollmentInput, key) => classEnrollmentsService.createWithMembership(input, key),
  });
  const cancelPlace = useServerAction({
    ...common,
    send: ({ id, reason }: { id: string; reason: string }, key) => classEnrollmentsService.cancel(id, reason, key),
    targetOf: ({ id }) => id,
    failure: 'Error al cancelar inscripción',
    mayHaveHappened: 'la inscripción sí se haya cancelado',
  });
  const [isAdding, setAdding] = useState(false);

  const goToSales = () => {
    onClose();
    handOffToPos('pos_silent_entry', '1');
    navigate(ROUTES.SALES.LIST);
  };

  /** What the screen says of the plan and the places may be out of date, as when another desk took the plan's last class. */
  function refuseAndRefresh(error: unknown, failure: string): false {
    common.invalidate(cache);
    return refuse(messageForUser(error, failure));
  }

  /** True once the person has the place. */
  async function enrollOnPlan(person: SelectedPerson, access: MemberClassAccess): Promise<boolean> {
    if (!person.memberId) return refuse('Seleccione un miembro para inscribir');
    const attempt = attemptFor(session, person, enrollments);
    if (attempt.isEnrolled) return confirmEarlier(attempt);
    // As when they were charged before they renewed, and the sale was cancelled. The server gives nobody a second place.
    if (enrollments.some(({ userId, status }) => userId === person.userId && status === 'pending'))
      return refuse(
        'Ya tiene un lugar pendiente de pago en esta clase. Para usar su membresía, cancela esa inscripción y vuelve a confirmarla.',
      );
    try {
      await createCovered.mutateAsync(attempt.input);
    } catch (error) {
      return refuseAndRefresh(error, 'Error al inscribir con membresía');
    }
    attempt.done();
    toast.success('¡Inscripción confirmada!', { description: quotaAfterEnrolling(access) });
    return true;
  }

  const tellAdded = () =>
    toast.success('Inscripción agregada al carrito', { action: { label: 'Ir al POS', onClick: goToSales } });

  /** As when the sale of a place was cancelled and its owner keeps it: they owe the money again. */
  async function chargePlace(id: string, person: Participant): Promise<boolean> {
    const isOfPlace = ({ classEnrollmentData }: CartItem) => classEnrollmentData?.enrollmentId === id;
    // The till no longer has a line that waited too long.
    recheckLines();
    if (visibleLines().some(isOfPlace)) {
      toast.info('Esta inscripción ya está en el carrito.', { action: { label: 'Ir al POS', onClick: goToSales } });
      return true;
    }
    // One that nobody charged in time still has to give its place back.
    const isKept = !usePosCartStore.getState().items.some((line) => isOfPlace(line) && holdsPlace(line));
    try {
      if ((await reservationsOnSales([id])).length > 0) {
        toast.warning('Esta inscripción ya está en una venta.', {
          description: 'Si quedó pendiente de pago, cóbrala desde esa venta. Para cobrarla de nuevo, anúlala primero.',
        });
        return false;
      }
      if (!(await addService((taxRate) => ({ ...lineOf(session, person, id, taxRate), isKept })))) return false;
    } catch (error) {
      return refuse(messageForUser(error, 'Error al agregar inscripción al carrito'));
    }
    tellAdded();
    return true;
  }

  async function enrollThroughCart(person: Participant): Promise<boolean> {
    const attempt = attemptFor(session, person, enrollments);
    if (attempt.isEnrolled) return confirmEarlier(attempt);
    const place = enrollments.find(({ userId, status }) => userId === person.userId && status === 'pending');
    if (place && place.id !== attempt.input.id) {
      attempt.done();
      return chargePlace(place.id, person);
    }
    setAdding(true);
    try {
      const isAdded = await addService(async (taxRate) => {
        const place = await createPending.mutateAsync(attempt.input);
        attempt.done();
        return lineOf(session, person, place.id, taxRate);
      });
      if (!isAdded) return false;
    } catch (error) {
      return refuseAndRefresh(error, 'Error al agregar inscripción al carrito');
    } finally {
      setAdding(false);
    }
    tellAdded();
    return true;
  }

  async function cancel(id: string): Promise<void> {
    const reason = 'Cancelled from session detail dialog';
    try {
      if (!(await cancelWithLine(id, () => cancelPlace.mutateAsync({ id, reason })))) return;
    } catch (error) {
      return void refuse(messageForUser(error, 'Error al cancelar inscripción'));
    }
    toast.success('Inscripción cancelada');
  }

  return {
    enrollOnPlan,
    enrollThroughCart,
    isEnrolling: isAdding || createCovered.isPending,
    offlineReason: createPending.reason,
    cancel,
    cancellingId: cancelPlace.isPending ? (cancelPlace.variables?.id ?? null) : null,
    goToSales,
  };
}

function refuse(message: string): false {
  toast.error(message);
  return false;
}
