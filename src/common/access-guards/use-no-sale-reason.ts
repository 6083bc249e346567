/** For buttons on any screen that end in a sale: why this user can't make one, which disables the button. */
import { usePermissionGuard } from './permission-guard';

const NO_SALE = 'Para esto hace falta el permiso de Punto de Venta: pídelo a quien administra los roles.';

export const useNoSaleReason = (): string | false => !usePermissionGuard({ access: 'sales.pos' }).hasAccess && NO_SALE;
