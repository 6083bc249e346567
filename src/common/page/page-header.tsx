/** The heading of a page. */
import { Sparkles } from 'lucide-react';
import type { ReactNode } from 'react';
import { useClockTick } from '../clock/use-clock-tick';
import { useAuthStore } from '../session/session';
import { mergeClassNames } from '../ui/class-names';
import {
  PageHeaderActions,
  PageHeaderBackButton,
  PageHeaderBackLink,
  PageHeaderBadge,
  PageHeaderBreadcrumbs,
  PageHeaderDate,
  PageHeaderIcon,
  type BackTo,
  type BreadcrumbItem,
  type HeaderAction,
  type HeaderBadge,
} from './page-header-parts';

export interface PageHeaderProps {
  title: string;
  subtitle?: ReactNode;
  icon?: ReactNode;
  backTo?: BackTo | undefined;
  /** Turns the back button into a labelled link above the title. */
  backLabel?: string | undefined;
  /** Takes the place of every other way back, also when it is empty. */
  breadcrumbs?: readonly BreadcrumbItem[];
  badges?: readonly HeaderBadge[];
  showDate?: boolean;
  /** Greets the user in place of title, subtitle and icon. */
  showGreeting?: boolean;
  actions?: readonly HeaderAction[];
  showSparkle?: boolean;
  /** No room below. */
  compact?: boolean;
  /** After the actions. */
  rightContent?: ReactNode;
  /** Under the heading. */
  children?: ReactNode;
  className?: string;
}

export function PageHeader(props: PageHeaderProps) {
  const { title, subtitle, icon, backTo, backLabel, breadcrumbs, badges = [], actions = [], showGreeting } = props;
  const wayBack = breadcrumbs ? undefined : backTo;
  return (
    <header className={mergeClassNames('flex flex-col gap-2 px-1', !props.compact && 'mb-1', props.className)}>
      {wayBack && backLabel && <PageHeaderBackLink to={wayBack} label={backLabel} />}
      {breadcrumbs && breadcrumbs.length > 0 && <PageHeaderBreadcrumbs items={breadcrumbs} />}
      <div className="flex min-h-12 flex-col justify-between gap-3 lg:flex-row lg:items-center">
        <div className="flex min-w-0 items-center gap-3">
          {wayBack && !backLabel && <PageHeaderBackButton to={wayBack} />}
          {icon && !showGreeting && <PageHeaderIcon icon={icon} />}
          <div className="min-w-0">
            <h1 className="flex items-center gap-2 font-display text-2xl leading-7 font-semibold">
              {showGreeting ? <Greeting /> : title}
              {props.showSparkle && <Sparkles aria-hidden className="size-4.5 text-accent-tone" />}
            </h1>
            {showGreeting ? (
              <p className="text-secondary">
                Bienvenido a <span className="font-semibold text-accent-tone">Nubo Desk</span>
              </p>
            ) : (
              subtitle && <p className="text-secondary">{subtitle}</p>
            )}
            {badges.length > 0 && (
              <div className="mt-1.5 flex flex-wrap gap-1.5">
                {badges.map((badge) => (
                  <PageHeaderBadge key={badge.label} {...badge} />
                ))}
              </div>
            )}
          </div>
        </div>
        <div className="flex flex-wrap items-center gap-2 lg:justify-end">
          {props.showDate && <PageHeaderDate />}
          <PageHeaderActions actions={actions} />
          {props.rightContent}
        </div>
      </div>
      {props.children}
    </header>
  );
}

function Greeting() {
  const hour = new Date(useClockTick(60_000)).getHours();
  const firstName = useAuthStore(({ user }) => user?.name?.trim().split(/\s/, 1)[0]);
  const words = hour < 12 ? 'Buenos días' : hour < 19 ? 'Buenas tardes' : 'Buenas noches';
  return firstName ? `${words}, ${firstName}` : words;
}
