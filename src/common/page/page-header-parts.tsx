/** The pieces of a page's heading: the way back, the trail, badges, actions and the date. */
import { ArrowLeft, CalendarDays, ChevronRight } from 'lucide-react';
import { Fragment, type ReactNode } from 'react';
import { Link } from 'wouter';
import { PermissionGuard } from '../access-guards/permission-guard';
import type { AccessKey } from '../access/access-tree';
import type { PermissionLevel, PermissionModule } from '../access/legacy-permissions';
import { useClockTick } from '../clock/use-clock-tick';
import { useGymTimeZone } from '../clock/use-gym-time-zone';
import { formatInZone } from '../days/date-texts';
import { mergeClassNames } from '../ui/class-names';
import { Button, type ButtonProps } from '../ui/controls/button';
import type { ButtonVariant } from '../ui/controls/button-variants';
import { Badge } from '../ui/display/badge';

/** True: one step back in the window's history; a path: there. */
export type BackTo = true | string;

const goBack = () => history.back();

export const PageHeaderBackButton = ({ to }: { to: BackTo }) => (
  <Button
    variant="neutral"
    aria-label="Volver"
    className="w-9 p-0"
    icon={<ArrowLeft aria-hidden />}
    linkTo={to === true ? undefined : to}
    onClick={goBack}
  />
);

export function PageHeaderBackLink({ to, label }: { to: BackTo; label: string }) {
  const look = '-ml-1 flex w-fit items-center gap-1.5 rounded-sm px-1 text-sm text-secondary hover:text-main';
  const content = (
    <>
      <ArrowLeft aria-hidden className="size-3.5" />
      {label}
    </>
  );
  return to === true ? (
    <button type="button" className={look} onClick={goBack}>
      {content}
    </button>
  ) : (
    <Link href={to} className={look}>
      {content}
    </Link>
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
            <Link href={href} className={`${look} text-secondary hover:text-main`}>
              {icon}
              {label}
            </Link>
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

export const PageHeaderIcon = ({ icon }: { icon: ReactNode }) => (
  <span
    aria-hidden
    className="flex size-10 shrink-0 items-center justify-center rounded-control bg-accent-soft text-accent-tone [&_svg]:size-5"
  >
    {icon}
  </span>
);

export const HEADER_BADGE_COLORS = {
  emerald: 'bg-success-soft text-success',
  blue: 'bg-info-soft text-info',
  amber: 'bg-warning-soft text-warning',
  yellow: 'bg-warning-soft text-warning',
  rose: 'bg-danger-soft text-danger',
  violet: 'bg-help-soft text-help',
  neutral: 'bg-recessed text-secondary',
};

export interface HeaderBadge {
  label: string;
  icon?: ReactNode;
  color?: keyof typeof HEADER_BADGE_COLORS;
  /** A dot that draws the eye to something under way. */
  pulse?: boolean;
  className?: string;
}

export const PageHeaderBadge = ({ label, icon, color = 'neutral', pulse, className }: HeaderBadge) => (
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
  /** Makes it a link, which takes no click handler and is never disabled. */
  href?: string;
  onClick?: () => void;
  disabled?: boolean;
  /** Disables it and says why. */
  disabledReason?: ButtonProps['disabledReason'];
  loading?: boolean;
  className?: string;
  permission?: { module: PermissionModule; level: PermissionLevel };
  access?: AccessKey;
}

export const PageHeaderActions = ({ actions }: { actions: readonly HeaderAction[] }) =>
  actions.map(({ label, href, loading, disabled, className, permission, access, ...look }) => {
    const button = (
      <Button
        key={label}
        {...look}
        linkTo={href}
        disabled={disabled || loading}
        className={mergeClassNames(loading && 'opacity-70 disabled:opacity-70', className)}
      >
        {loading ? 'Cargando...' : label}
      </Button>
    );
    if (!permission && !access) return button;
    return (
      <PermissionGuard key={label} access={access} module={permission?.module} permissionLevel={permission?.level}>
        {button}
      </PermissionGuard>
    );
  });

const LONG_DATE: Intl.DateTimeFormatOptions = { weekday: 'long', day: 'numeric', month: 'long', year: 'numeric' };

export function PageHeaderDate() {
  const now = useClockTick(60_000);
  return (
    <Badge className="bg-transparent text-sm font-normal">
      <CalendarDays aria-hidden />
      {formatInZone(now, LONG_DATE, useGymTimeZone(), 'es-ES')}
    </Badge>
  );
}
