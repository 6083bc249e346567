/** A page for those who may use it; others read what they lack, and find a way back. */
import type { ReactNode } from 'react';
import { PermissionGuard } from '../access-guards/permission-guard';
import type { AccessKey } from '../access/access-tree';
import { PermissionDenied } from './permission-denied';

export interface PageGuardProps {
  access: AccessKey;
  /** Names what the user may not do here. */
  subtitle: string;
  needs?: 'lectura' | 'creación' | 'actualización';
  backTo?: string;
  backLabel?: string;
  children: ReactNode;
}

interface PageGuardTexts {
  /** As in "Necesitas permisos de lectura en {where}". */
  where: string;
  backTo: string;
  backLabel: string;
}

export const PageGuard = ({
  access,
  subtitle,
  needs = 'lectura',
  where,
  backTo,
  backLabel,
  children,
}: PageGuardProps & PageGuardTexts) => (
  <PermissionGuard
    access={access}
    fallback={
      <PermissionDenied
        subtitle={subtitle}
        description={`Necesitas permisos de ${needs} en ${where}.`}
        backTo={backTo}
        backLabel={backLabel}
      />
    }
  >
    {children}
  </PermissionGuard>
);
