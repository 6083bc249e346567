/** The heading of every page: the title, one line of context under it, and the way back and the actions at the right. */
import { Sparkles } from 'lucide-react';
import type { ReactNode } from 'react';
import { useClockTick } from '../clock/use-clock-tick';
import { useAuthStore } from '../session/session';
import { mergeClassNames } from '../ui/class-names';
import {
  PageHeaderActions,
  PageHeaderBackButton,
  PageHeaderBadge,
  PageHeaderBreadcrumbs,
  PageHeaderDate,
  type BackTo,
  type BreadcrumbItem,
  type HeaderAction,
  type HeaderBadge,
} from './page-header-parts';

export interface PageHeaderProps {
  title: string;
  subtitle?: ReactNode;
  backTo?: BackTo | undefined;
  /** Of the back button; "Volver" by default. */
  backLabel?: string | undefined;
  /** Takes the place of every other way back, also when it is empty. */
  breadcrumbs?: readonly BreadcrumbItem[];
  badges?: readonly HeaderBadge[];
  showDate?: boolean;
  /** Greets the user in place of title and subtitle. */
  showGreeting?: boolean;
  actions?: readonly HeaderAction[];
  showSparkle?: boolean;
  /** After the actions. */
  rightContent?: ReactNode;
  /** Under the heading. */
  children?: ReactNode;
  className?: string;
}

export function PageHeader(props: PageHeaderProps) {
  const { title, backTo, backLabel, breadcrumbs, badges = [], actions = [], showGreeting } = props;
  const subtitle = showGreeting ? WELCOME : props.subtitle;
  return (
    <header className={mergeClassNames('flex flex-col gap-2 px-1', props.className)}>
      {breadcrumbs && breadcrumbs.length > 0 && <PageHeaderBreadcrumbs items={breadcrumbs} />}
      <div className="flex flex-col justify-between gap-x-4 gap-y-2 lg:flex-row lg:items-start">
        <div className="min-w-0 flex-1 lg:min-w-64">
          <h1 className="flex items-center gap-2 font-display text-2xl font-semibold">
            {showGreeting ? <Greeting /> : title}
            {props.showSparkle && <Sparkles aria-hidden className="size-4.5 text-accent-tone" />}
          </h1>
          <div className="flex min-h-5 flex-wrap items-center gap-x-3 text-secondary">
            {subtitle && <p>{subtitle}</p>}
            {badges.map((badge) => (
              <PageHeaderBadge key={badge.label} {...badge} />
            ))}
            {props.showDate && <PageHeaderDate />}
          </div>
        </div>
        <div className="flex flex-wrap items-center gap-2 empty:hidden lg:min-h-12 lg:justify-end">
          {backTo && !breadcrumbs && <PageHeaderBackButton to={backTo} label={backLabel} />}
          <PageHeaderActions actions={actions} />
          {props.rightContent}
        </div>
      </div>
      {props.children}
    </header>
  );
}

const WELCOME = (
  <>
    Bienvenido a <span className="font-semibold text-accent-tone">Nubo Desk</span>
  </>
);

function Greeting() {
  const hour = new Date(useClockTick(60_000)).getHours();
  const firstName = useAuthStore(({ user }) => user?.name?.trim().split(/\s/, 1)[0]);
  const words = hour < 12 ? 'Buenos días' : hour < 19 ? 'Buenas tardes' : 'Buenas noches';
  return firstName ? `${words}, ${firstName}` : words;
}
