/** Whom the sale is for. */
import type { PreselectedMember } from '@/common/pos-hand-off';
import type { SelectedPerson } from '@/features/people/picker/public/user-autocomplete';
import type { CartItem } from '@/features/sales/cart/public/cart-item';

/**
 * The memberId key is left out when the id is null or empty, and isMember comes from the same
 * value, so the two agree. A missing name becomes an empty string.
 */
const personOf = (userId: string, memberId: string | null | undefined, name: string | null | undefined) =>
  ({
    userId,
    ...(memberId && { memberId }),
    name: name ?? '',
    isMember: Boolean(memberId),
    isEmployee: false,
    isSpecialist: false,
    isInstructor: false,
  }) satisfies SelectedPerson;

export const clientOfHandOff = ({ userId, memberId, memberName }: PreselectedMember): SelectedPerson =>
  personOf(userId, memberId, memberName);

/** A locker or a class place is somebody's already. */
export function clientOfLines(items: readonly CartItem[]): SelectedPerson | null {
  // A line counts only with both ids, so whoever is found here is a member. The first such locker
  // wins over every class place, wherever they stand in the cart.
  const locker = items.find(({ lockerData }) => lockerData?.clientId && lockerData.clientMemberId)?.lockerData;
  if (locker) return personOf(locker.clientId!, locker.clientMemberId, locker.clientName);
  const place = items.find(({ classEnrollmentData: data }) => data?.memberId && data.userId)?.classEnrollmentData;
  return place ? personOf(place.userId!, place.memberId, place.memberName) : null;
}
