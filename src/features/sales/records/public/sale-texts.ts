/** What a sale and its lines are called on screens and tickets. */
import { personFullName } from '@/common/people/person-name';
import { TOPUP_LINE_NAME } from '@/common/rules/sales/phone-topups';
import { factOf } from '@/common/text/codes';
import type { CartItemType } from '@main/powersync/tables/enums';
import type { SaleDetailRecord, SaleRecord } from '@main/powersync/tables/row-types';
import type { SaleListEntry } from './use-sales';

/** The folio, or a short reference until the server gives one. */
export const saleReference = ({ id, folio }: Pick<SaleRecord, 'id' | 'folio'>): string =>
  folio || id.slice(-8).toUpperCase();

export const customerOf = ({ user }: Pick<SaleListEntry, 'user'>): string =>
  user ? personFullName(user) : 'Cliente general';

/**
 * The notes stand in for the name of a buyer who was not chosen at the till, unless they are there to name the sale's
 * discount or say why it was cancelled.
 */
export const notedBuyer = ({
  notes,
  status,
  userId,
  discountSourceType,
}: Pick<SaleRecord, 'notes' | 'status' | 'userId' | 'discountSourceType'>): string | null =>
  userId || discountSourceType || status === 'CANCELLED' ? null : notes;

export const customerOrNoted = (sale: Parameters<typeof notedBuyer>[0] & Pick<SaleListEntry, 'user'>): string =>
  (!sale.user && notedBuyer(sale)) || customerOf(sale);

const UNNAMED: Partial<Record<CartItemType, string>> = {
  MEMBERSHIP: 'Membresía',
  LOCKER_RENTAL: 'Renta de Casillero',
  SERVICE: 'Servicio',
  TOPUP: TOPUP_LINE_NAME,
};

export const saleLineName = (
  { description, itemType }: Pick<SaleDetailRecord, 'description' | 'itemType'>,
  fallback = 'Producto',
): string => description || (factOf(UNNAMED, itemType) ?? fallback);
