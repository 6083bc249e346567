/** For a form that also gives access: whether the typed address already has an account, and the notice about it. */
import { Alert } from '@/common/ui/feedback/alert';
import { PORTAL_TEXTS, type PortalKind } from '../portal-texts';

export { usePortalAccountByEmail } from '../portal-accounts';

export const ExistingPortalAccountNotice = ({ tipo, nombre }: { tipo: PortalKind; nombre: string }) => (
  <Alert title="Ya entra al portal con este correo" className="col-span-2 mb-3">
    {PORTAL_TEXTS[tipo].yaExiste(nombre)}, con su misma contraseña: no hay nada nuevo que mandarle.
  </Alert>
);
