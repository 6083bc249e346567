/** The pieces of a page's heading: the way back, the trail, badges, actions and the date. */
import { ArrowLeft, CalendarDays, ChevronRight } from 'lucide-react';
import { Fragment, type ReactNode } from 'react';
import { PermissionGuard } from '../access-guards/permission-guard';
import type { AccessKey } from '../access/access-tree';
import type { PermissionLevel, PermissionModule } from '../access/legacy-permissions';
import { useClockTick } from '../clock/use-clock-tick';
import { useGymTimeZone } from '../clock/use-gym-time-zone';
import { formatInZone } from '../days/date-texts';
import { useWayBack } from '../routing/page-access';
import { mergeClassNames } from '../ui/class-names';
import { Button, type ButtonProps } from '../ui/controls/button';
import type { ButtonVariant } from '../ui/controls/button-variants';
import { PageLink } from '../ui/controls/page-link';
import { Badge } from '../ui/display/badge';
import { Status } from '../ui/display/status';
import { Hint } from '../ui/overlays/tooltip';

/** True: one step back in the window's history; a path: there. */
export type BackTo = true | string;

const goBack = () => history.back();

const BACK_HOME = 'Volver a Inicio';

/** Leads home, and says so, for whoever may not open the page that it names. */
export function PageHeaderBackButton({ to, label = 'Volver' }: { to: BackTo; label?: string | undefined }) {
  const wayBack = useWayBack();
  const path = to === true ? undefined : wayBack(to);
  return (
    path !== null && (
      <Button variant="neutral" icon={<ArrowLeft aria-hidden />} linkTo={path} onClick={goBack}>
        {path === undefined || path === to ? label : BACK_HOME}
      </Button>
    )
  );
}

export interface BreadcrumbItem {
  label: string;
  href?: string;
  icon?: ReactNode;
}

/** The last one is the current page, whatever its address. */
export const PageHeaderBreadcrumbs = ({ items }: { items: readonly BreadcrumbItem[] }) => (
  <nav aria-label="Ruta" className="flex flex-wrap items-center gap-1.5 text-sm [&_svg]:size-3.5">
    {items.map(({ label, href, icon }, index) => {
      const isLast = index === items.length - 1;
      const look = 'flex items-center gap-1.5 rounded-sm';
      return (
        <Fragment key={`${index} ${label}`}>
          {href && !isLast ? (
            <PageLink href={href} className={`${look} text-secondary hover:text-main`}>
              {icon}
              {label}
            </PageLink>
          ) : (
            <span aria-current={isLast ? 'page' : undefined} className={`${look} font-semibold`}>
              {icon}
              {label}
            </span>
          )}
          {!isLast && <ChevronRight aria-hidden className="text-secondary" />}
        </Fragment>
      );
    })}
  </nav>
);

export const HEADER_BADGE_COLORS = {
  emerald: 'bg-tint text-success',
  blue: 'bg-tint text-info',
  amber: 'bg-tint text-warning',
  yellow: 'bg-tint text-warning',
  rose: 'bg-tint text-danger',
  violet: 'bg-tint text-help',
  neutral: 'bg-tint text-secondary',
};

export interface HeaderBadge {
  label: string;
  icon?: ReactNode;
  /** "normal" is a dot and quiet text, as the normal state of a thing in a list. */
  color?: keyof typeof HEADER_BADGE_COLORS | 'normal';
  /** A dot that highlights something in progress. */
  pulse?: boolean;
  className?: string;
}

export const PageHeaderBadge = ({ label, icon, color = 'neutral', pulse, className }: HeaderBadge) =>
  color === 'normal' ? (
    <Status className={className}>{label}</Status>
  ) : (
    <Badge className={mergeClassNames(HEADER_BADGE_COLORS[color], className)}>
      {pulse && <span aria-hidden className="size-1.5 animate-pulse rounded-full bg-current" />}
      {icon}
      {label}
    </Badge>
  );

export interface HeaderAction {
  label: string;
  icon?: ReactNode;
  variant?: ButtonVariant;
  outline?: boolean;
  /** Makes it a link, which takes no click handler and is only disabled by its `disabledReason`. */
  href?: string;
  onClick?: ButtonProps['onClick'];
  disabled?: boolean;
  /** Disables it and says why. */
  disabledReason?: ButtonProps['disabledReason'];
  loading?: boolean;
  tooltip?: string;
  className?: string;
  permission?: { module: PermissionModule; level: PermissionLevel };
  access?: AccessKey;
}

/** Keyed by position: an action whose label changes ("Mostrar", "Ocultar") keeps the focus. */
export const PageHeaderActions = ({ actions }: { actions: readonly HeaderAction[] }) =>
  actions.map(({ label, href, tooltip, loading, disabled, className, permission, access, ...look }, key) => {
    const plain = (
      <Button
        key={key}
        {...look}
        linkTo={href}
        disabled={disabled || loading}
        className={mergeClassNames(loading && 'opacity-70 disabled:opacity-70', className)}
      >
        {loading ? 'Cargando...' : label}
      </Button>
    );
    const button = tooltip ? (
      <Hint key={key} text={tooltip}>
        {plain}
      </Hint>
    ) : (
      plain
    );
    if (!permission && !access) return button;
    return (
      <PermissionGuard key={key} access={access} module={permission?.module} permissionLevel={permission?.level}>
        {button}
      </PermissionGuard>
    );
  });

const LONG_DATE: Intl.DateTimeFormatOptions = { weekday: 'long', day: 'numeric', month: 'long', year: 'numeric' };

export function PageHeaderDate() {
  const now = useClockTick(60_000);
  return (
    <p className="flex items-center gap-1.5">
      <CalendarDays aria-hidden className="size-3.5" />
      {formatInZone(now, LONG_DATE, useGymTimeZone(), 'es-ES')}
    </p>
  );
}
