/** How the counter sees a locker: its state, and how long its rental still runs. */
import { daysBetween, type DayString, storedDay } from '@/common/days/calendar-days';
import type { TimeZone } from '@/common/days/time-zones';
import { EXPIRING_SOON_LOCKER_DAYS } from '@/common/rules/lockers/rental-periods';
import type { Locker, LockerRental } from '@main/powersync/tables/row-types';

export interface CurrentRental extends Pick<LockerRental, 'id' | 'status' | 'period' | 'userId' | 'endDate'> {
  startDate: string;
  /** Null for a renter whose account isn't on this computer. */
  renterName: string | null;
}

/** What the screens read of a locker. */
export type BranchLocker = Pick<
  Locker,
  | 'id'
  | 'number'
  | 'size'
  | 'status'
  | 'dailyRentalPrice'
  | 'weeklyRentalPrice'
  | 'monthlyRentalPrice'
  | 'yearlyRentalPrice'
>;

export interface LockerWithRental extends BranchLocker {
  rental: CurrentRental | null;
}

export type LockerDisplayStatus = 'available' | 'reserved' | 'occupied' | 'expiring-soon' | 'expired' | 'maintenance';

export interface DisplayedLocker extends LockerWithRental {
  displayStatus: LockerDisplayStatus;
  /** Until the rental ends; negative once it has ended, and absent for a locker that isn't rented. */
  daysLeft?: number;
  renterName?: string;
  startDate?: DayString;
  endDate?: DayString;
}

const BY_STATUS: Readonly<Record<Locker['status'], LockerDisplayStatus>> = {
  AVAILABLE: 'available',
  RESERVED: 'reserved',
  OCCUPIED: 'occupied',
  MAINTENANCE: 'maintenance',
};

export function lockerDisplayStatus(locker: LockerWithRental, today: DayString, zone: TimeZone): DisplayedLocker {
  const { status, rental } = locker;
  const displayStatus = BY_STATUS[status] ?? 'available';
  const isRented = status === 'OCCUPIED' || (status === 'RESERVED' && rental?.status === 'PENDING');
  if (!rental || !isRented) return { ...locker, displayStatus };

  const endDate = rental.endDate ? storedDay(rental.endDate, zone) : undefined;
  const rented = {
    ...locker,
    startDate: storedDay(rental.startDate, zone),
    ...(endDate && { endDate }),
    ...(rental.renterName && { renterName: rental.renterName }),
  };
  if (status === 'RESERVED' || !endDate) return { ...rented, displayStatus };
  const daysLeft = daysBetween(today, endDate);
  const isEnding = daysLeft <= EXPIRING_SOON_LOCKER_DAYS;
  return { ...rented, daysLeft, displayStatus: daysLeft < 0 ? 'expired' : isEnding ? 'expiring-soon' : displayStatus };
}

export interface LockerStats {
  total: number;
  available: number;
  reserved: number;
  occupied: number;
  maintenance: number;
  expiringSoon: number;
  expired: number;
  /** Whole percent of the lockers that are rented or reserved. */
  occupancyRate: number;
}

export function lockerStats(lockers: readonly DisplayedLocker[]): LockerStats {
  const having = (status: Locker['status']) => lockers.filter((locker) => locker.status === status).length;
  const showing = (state: LockerDisplayStatus) => lockers.filter(({ displayStatus }) => displayStatus === state).length;
  const [reserved, occupied] = [having('RESERVED'), having('OCCUPIED')];
  return {
    total: lockers.length,
    available: having('AVAILABLE'),
    reserved,
    occupied,
    maintenance: having('MAINTENANCE'),
    expiringSoon: showing('expiring-soon'),
    expired: showing('expired'),
    occupancyRate: lockers.length === 0 ? 0 : Math.round(((reserved + occupied) / lockers.length) * 100),
  };
}

export type LockerFilter = 'all' | 'available' | 'occupied' | 'expiring';

const SHOWN: Readonly<Record<LockerFilter, readonly LockerDisplayStatus[] | null>> = {
  all: null,
  available: ['available'],
  occupied: ['occupied', 'reserved'],
  expiring: ['expiring-soon', 'expired'],
};

const leadingNumber = ({ number }: BranchLocker) => Number.parseInt(number, 10) || 0;

/** By the number that each door begins with; "A-01" and its like come first, in the order of the list. */
export const filterLockers = (lockers: readonly DisplayedLocker[], filter: LockerFilter): DisplayedLocker[] =>
  lockers
    .filter(({ displayStatus }) => SHOWN[filter]?.includes(displayStatus) ?? true)
    .sort((a, b) => leadingNumber(a) - leadingNumber(b));
