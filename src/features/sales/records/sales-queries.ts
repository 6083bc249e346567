/** The keys under which the window keeps what it read of sales and payments, and their renewal. */
import type { QueryClient } from '@tanstack/react-query';
import { type QueryKey, refreshQueries } from '@/common/query-keys';

/** A key matches all that begin with it. */
export const SALES_QUERY_KEYS = {
  ALL: ['sales'] as QueryKey,
  DETAIL: (id: string): QueryKey => ['sales', 'detail', id],
  DAILY: (day: string): QueryKey => ['sales', 'daily', day],
  BY_SESSION: (id: string): QueryKey => ['sales', 'by-session', id],
};

const SALE_PAYMENT_QUERY_KEYS = { ALL: ['salePayments'] as QueryKey };

/** A sale changes the stock and what the drawer should hold. */
export const invalidateSalesAfterChange = (cache: QueryClient): void =>
  void refreshQueries(
    cache,
    SALES_QUERY_KEYS.ALL,
    ['inventory', 'products', 'list'],
    ['inventory', 'stats'],
    ['cashRegisterSessions'],
  );

export const invalidateSalePaymentQueries = (cache: QueryClient): void =>
  void refreshQueries(cache, SALE_PAYMENT_QUERY_KEYS.ALL, SALES_QUERY_KEYS.ALL, ['cashRegisterSessions']);
