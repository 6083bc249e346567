/** The gym's promotions and coupons: read live from the replica, changed on the server. */
import { useRows } from '@/common/replica/use-rows';
import { useServerAction } from '@/common/server/use-server-action';
import { sqlSpanishOrder } from '@/common/text/collation';
import type { SqlRow } from '@main/bridge/types/db.types';
import { discounts } from '@main/powersync/tables/discounts.tables';
import type { DiscountRecord } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import type { DiscountCreateBody, DiscountUpdateBody } from './editor/discount-bodies';
import { discountsService } from './public/discounts-service';

/**
 * Gives the promotions pages their list of discounts and the three actions that change it. The
 * list comes from the local table, while the actions go through discountsService and write nothing
 * to that table here.
 */
const discountOf = (row: SqlRow): DiscountRecord => recordOf(discounts, row);

/**
 * Rows marked as deleted are left out, inactive ones are not, and each remaining row is converted
 * by discountOf.
 */
export const useDiscountsQuery = () =>
  useRows(
    ['discounts', 'list'],
    `SELECT * FROM discounts WHERE deleted_at IS NULL ORDER BY ${sqlSpanishOrder('name')}`,
    [],
    {
      transform: discountOf,
    },
  );

const NOT_SAVED = 'Error al guardar descuento';

export const useCreateDiscount = () =>
  useServerAction({
    // The action supplies the key and it must be handed on here, or the request would go out
    // without it.
    send: (body: DiscountCreateBody, key) => discountsService.create(body, key),
    key: 'kept',
    failure: NOT_SAVED,
    mayHaveHappened: 'el descuento sí se haya creado',
  });

export const useUpdateDiscount = () =>
  useServerAction({
    // The id goes into the path and the body may hold just some of the fields.
    send: ({ id, body }: { id: string; body: Partial<DiscountUpdateBody> }) => discountsService.update(id, body),
    failure: NOT_SAVED,
  });

export const useDeleteDiscount = () =>
  useServerAction({
    send: (id: string) => discountsService.delete(id),
    failure: 'No se pudo eliminar el cupón.',
    mayHaveHappened: 'el cupón sí se haya eliminado',
  });
