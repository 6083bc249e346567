/*
 * Ties the list and the detail of corporate agreements to pages that load on demand.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

const { LIST, DETAIL } = ROUTES.CORPORATE_AGREEMENTS;

export default {
  [LIST]: lazyPage(() => import('./list/corporate-agreements-page'), 'CorporateAgreementsPage'),
  [DETAIL(':id')]: lazyPage(() => import('./detail/agreement-detail-page'), 'CorporateAgreementDetailPage'),
} satisfies FeatureRoutes;
