/** Who takes a place in a class session: also somebody who hasn't paid for it yet. */
import { quotedCodes } from '@/common/text/sql-lists';
import type { ClassEnrollmentStatus } from '@main/powersync/tables/enums';

const TAKING: readonly ClassEnrollmentStatus[] = ['pending', 'confirmed'];

export const takesPlace = ({ status }: { status: string | null }): boolean => TAKING.some((known) => known === status);

/** The same of `e`, the enrollment. */
export const TAKES_PLACE = `+e.status IN (${quotedCodes(TAKING)})`;
