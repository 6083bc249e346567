/** A page of the classes, for those who may use it. */
import type { ReactNode } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import type { AccessKey } from '@/common/access/access-tree';
import { PermissionDenied } from '@/common/page/permission-denied';
import { ROUTES } from '@/common/routing/routes';

/**
 * The access key alone decides who gets in. The other props shape the refusal and do nothing for
 * those who pass.
 */
interface ClassesGuardProps {
  access: AccessKey;
  /** Names what the user may not do here. */
  subtitle: string;
  /**
   * Goes word for word into the refusal, as in "Necesitas permisos de creación en el módulo de
   * Clases". It doesn't make the check stricter, so the access key has to ask for the same right.
   */
  needs?: 'lectura' | 'creación' | 'actualización';
  backTo?: string;
  backLabel?: string;
  children: ReactNode;
}

export const ClassesGuard = ({
  access,
  subtitle,
  needs = 'lectura',
  backTo = ROUTES.CLASSES.LIST,
  backLabel = 'Volver a Clases',
  children,
}: ClassesGuardProps) => (
  <PermissionGuard
    access={access}
    fallback={
      <PermissionDenied
        subtitle={subtitle}
        description={`Necesitas permisos de ${needs} en el módulo de Clases para acceder a esta página.`}
        backTo={backTo}
        backLabel={backLabel}
      />
    }
  >
    {children}
  </PermissionGuard>
);
