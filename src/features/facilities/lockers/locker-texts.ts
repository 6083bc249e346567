/** What sizes and states of lockers are called. */
import { labelOf } from '@/common/text/codes';
import type { LockerSize } from '@main/powersync/tables/enums';
import type { Locker } from '@main/powersync/tables/row-types';

export const LOCKER_SIZE_OPTIONS: readonly { size: LockerSize; label: string; description: string; letter: string }[] =
  [
    { size: 'SMALL', label: 'Pequeño', description: 'Ideal para objetos personales', letter: 'S' },
    { size: 'MEDIUM', label: 'Mediano', description: 'Para bolsas y mochilas', letter: 'M' },
    { size: 'LARGE', label: 'Grande', description: 'Para maletas y equipaje', letter: 'L' },
  ];

/**
 * Built from the options, so a size is named once. The keys are plain strings here, which is what
 * lets `sizeLabel` look up any text.
 */
export const LOCKER_SIZE_LABELS = Object.fromEntries(LOCKER_SIZE_OPTIONS.map(({ size, label }) => [size, label]));

export const sizeLabel = (size: string): string => labelOf(LOCKER_SIZE_LABELS, size);

/**
 * Indexing this with a status it doesn't list gives undefined at run time, whatever the type says.
 */
export const LOCKER_STATUS_LABELS: Readonly<Record<Locker['status'], string>> = {
  AVAILABLE: 'Disponible',
  OCCUPIED: 'Ocupado',
  RESERVED: 'Reservado',
  MAINTENANCE: 'Mantenimiento',
};

/** The others follow from reservations and rentals. */
export const SETTABLE_STATUSES = ['AVAILABLE', 'MAINTENANCE'] as const;
/**
 * Derived from the array, so the choices and the type can't drift apart. Bulk updates use it too,
 * which keeps OCCUPIED and RESERVED out of their requests.
 */
export type SettableStatus = (typeof SETTABLE_STATUSES)[number];
