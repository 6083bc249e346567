/** The way back from every page of the promotions area. */
import { ROUTES } from '@/common/routing/routes';

export const BACK_TO_PROMOTIONS = { backTo: ROUTES.ADMIN.PROMOTIONS, backLabel: 'Volver a Promociones' };
