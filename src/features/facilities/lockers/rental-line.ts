/** The cart's line for a locker that somebody is about to rent. */
import type { DayString } from '@/common/days/calendar-days';
import { RENTAL_PERIODS, rentalEndDay, type RentalPeriod } from '@/common/rules/lockers/rental-periods';
import type { SelectedPerson } from '@/features/people/picker/public/user-autocomplete';
import type { CartItem } from '@/features/sales/cart/public/cart-item';
import type { BranchLocker } from './locker-display';

/**
 * What the form holds once a client is certain: unlike the form's own value, `client` can't be
 * null here.
 */
interface Rental {
  period: RentalPeriod;
  start: DayString;
  client: Pick<SelectedPerson, 'userId' | 'name' | 'memberId'>;
}

/**
 * A price that isn't set counts as 0, which the rent dialog takes as "not offered". A price field
 * of 250 gives 250, and null gives 0.
 */
export const rentalPriceOf = (locker: BranchLocker, period: RentalPeriod) =>
  locker[RENTAL_PERIODS[period].priceField] ?? 0;

/** `now` makes the line's id, by which the cart tells how old the line is. */
export function rentalLine(
  locker: BranchLocker,
  { period, start, client }: Rental,
  taxRate: number,
  now = Date.now(),
): CartItem {
  // With a quantity of 1, the same amount serves as price, base price and total, and goes once
  // more into lockerData. A locker at 250 has 250 in all four places.
  const price = rentalPriceOf(locker, period);
  // Used both as the line's name and as the product name in lockerData, so the two can't differ.
  const name = `Renta Casillero #${locker.number} - ${RENTAL_PERIODS[period].label}`;
  return {
    id: `locker-${locker.id}-${now}`,
    name,
    quantity: 1,
    price,
    basePrice: price,
    total: price,
    taxRate,
    taxable: true,
    itemType: 'LOCKER_RENTAL',
    isDiscountable: true,
    categoryIsDiscountable: true,
    lockerData: {
      lockerId: locker.id,
      lockerNumber: locker.number,
      productName: name,
      price,
      period,
      clientId: client.userId,
      ...(client.memberId && { clientMemberId: client.memberId }),
      clientName: client.name,
      startDate: start,
      endDate: rentalEndDay(start, period),
    },
  };
}
