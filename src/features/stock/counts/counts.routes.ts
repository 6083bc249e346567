/*
 * Maps the paths of the stock counts to pages that are imported on demand. Paths with parameters
 * are built by functions, which get placeholders such as ':id' instead of real ids.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

const { LIST, NEW, DETAIL, ANALYSIS } = ROUTES.INVENTORY.COUNTS;

export default {
  [LIST]: lazyPage(() => import('./list/inventory-counts-page'), 'InventoryCountsPage'),
  [NEW]: lazyPage(() => import('./sheet/count-sheet-page'), 'CountSheetPage'),
  [DETAIL(':id')]: lazyPage(() => import('./record/count-detail-page'), 'CountDetailPage'),
  [ANALYSIS(':countId', ':productId')]: lazyPage(
    () => import('./analysis/discrepancy-analysis-page'),
    'DiscrepancyAnalysisPage',
  ),
} satisfies FeatureRoutes;
