/** What the pages under "Configuración" share: the refusal, the header with its way back, and reading again. */
import { RotateCw } from 'lucide-react';
import type { ReactNode } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import type { AccessKey } from '@/common/access/access-tree';
import { Page } from '@/common/page/page';
import { PageHeader, type PageHeaderProps } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { BACK_TO_SETTINGS } from '@/common/page/ways-back';
import { Button } from '@/common/ui/controls/button';

/**
 * Shown whenever a page passes no description of its own.
 */
const NEEDS_ADMIN = 'Necesitas permisos de administrador en el módulo de Configuración para acceder a esta sección.';

interface SettingsGuardProps {
  access: AccessKey;
  refusal: string;
  description?: string;
  children: ReactNode;
}

/**
 * Only an omitted `description` falls back to the administrator text; an empty one would be kept.
 * `refusal` has no default, so each page has to say what was refused.
 */
export const SettingsGuard = ({ access, refusal, description = NEEDS_ADMIN, children }: SettingsGuardProps) => (
  <PermissionGuard
    access={access}
    fallback={<PermissionDenied {...BACK_TO_SETTINGS} subtitle={refusal} description={description} />}
  >
    {children}
  </PermissionGuard>
);

interface Refresh {
  isLoading: boolean;
  /**
   * Its result is thrown away, which lets a caller hand over a refetch that returns a promise.
   */
  onRefresh: () => unknown;
}

/** With a `label`, which names it, it shows only its icon. */
export const RefreshButton = ({ isLoading, onRefresh, label }: Refresh & { label?: string }) => (
  <Button
    variant="neutral"
    {...(label && { text: true, size: 'small', title: label, 'aria-label': label })}
    icon={<RotateCw aria-hidden />}
    isLoading={isLoading}
    onClick={() => void onRefresh()}
  >
    {!label && 'Actualizar'}
  </Button>
);

/**
 * The way back and the right side of the header are not offered as props, because the page sets
 * both itself.
 */
interface SettingsPageProps extends Pick<PageHeaderProps, 'title' | 'subtitle' | 'badges' | 'actions'> {
  refresh?: Refresh;
  children: ReactNode;
}

/**
 * The way back is spread after the caller's header props, so its keys win. Without `refresh` the
 * right side stays undefined and no button is drawn.
 */
export const SettingsPage = ({ refresh, children, ...header }: SettingsPageProps) => (
  <Page>
    <PageHeader {...header} {...BACK_TO_SETTINGS} rightContent={refresh && <RefreshButton {...refresh} />} />
    {children}
  </Page>
);
