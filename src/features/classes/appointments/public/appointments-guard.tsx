/** A page of the appointments, for those who may use it. */
import type { ReactNode } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import type { AccessKey } from '@/common/access/access-tree';
import { PermissionDenied } from '@/common/page/permission-denied';
import { ROUTES } from '@/common/routing/routes';

interface AppointmentsGuardProps {
  access: AccessKey;
  /** Names what the user may not do here. */
  subtitle: string;
  /**
   * Only words for the refusal text: the check goes by `access` alone, so a page that passes a key
   * for creating must also pass 'creación', or the text asks for 'lectura'.
   */
  needs?: 'lectura' | 'creación' | 'actualización';
  /**
   * Change it together with `backLabel`: each has its own default, so a new path alone would still
   * read 'Volver a Citas'.
   */
  backTo?: string;
  backLabel?: string;
  children: ReactNode;
}

export const AppointmentsGuard = ({
  access,
  subtitle,
  needs = 'lectura',
  backTo = ROUTES.APPOINTMENTS.LIST,
  backLabel = 'Volver a Citas',
  children,
}: AppointmentsGuardProps) => (
  <PermissionGuard
    access={access}
    fallback={
      <PermissionDenied
        subtitle={subtitle}
        description={`Necesitas permisos de ${needs} en el módulo de Citas para acceder a esta sección.`}
        backTo={backTo}
        backLabel={backLabel}
      />
    }
  >
    {children}
  </PermissionGuard>
);
