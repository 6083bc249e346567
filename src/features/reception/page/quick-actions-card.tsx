/** What reception does many times a day, one press away. */
import { ArrowRight } from 'lucide-react';
import type { ComponentType } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useDrawnAccess } from '@/common/access-guards/use-drawn-access';
import type { AccessKey } from '@/common/access/access-tree';
import { canAccessNode } from '@/common/access/session-access';
import { PageLink } from '@/common/ui/controls/page-link';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';

/**
 * The title is also the React key in the grid, so two actions of one list must not share it.
 */
export interface QuickAction {
  title: string;
  description: string;
  icon: ComponentType<{ className?: string }>;
  access: AccessKey;
  /** A path to open, or what else to do. */
  does: string | (() => void);
}

/**
 * One string for both kinds of action, so that a link and a button can't be told apart by their
 * look.
 */
const LOOK =
  'flex min-h-12 w-full items-center gap-3 rounded-control border border-line px-3 py-2 text-left hover:border-line-strong hover:bg-hovered';

/** Renders nothing for a role that may do none of them. */
export function QuickActionsCard({ actions }: { actions: readonly QuickAction[] }) {
  // Asks for the card as a whole: one permitted action is enough, and an empty list gives false.
  // Without this check, a role with no rights would see a titled card with nothing in it.
  const hasAny = useDrawnAccess((state) => actions.some(({ access }) => canAccessNode(state, access)));
  return hasAny && <QuickActions actions={actions} />;
}

/**
 * Guards each action again, because the check in QuickActionsCard only says that at least one is
 * permitted. A string in does becomes a link to that path, and a function becomes the click
 * handler of a button. The access key and does are taken out first, so that ActionContent gets
 * just what it shows.
 */
const QuickActions = ({ actions }: { actions: readonly QuickAction[] }) => (
  <Card>
    <CardHeader className="flex-col items-start">
      <CardTitle>Acciones Rápidas</CardTitle>
      <CardDescription>Accesos directos a funciones comunes</CardDescription>
    </CardHeader>
    <CardContent className="@container">
      <div className="grid grid-cols-1 gap-2 @md:grid-cols-2">
        {actions.map(({ does, access, ...action }) => (
          <PermissionGuard key={action.title} access={access}>
            {typeof does === 'string' ? (
              <PageLink isAction href={does} className={LOOK}>
                <ActionContent {...action} />
              </PageLink>
            ) : (
              <button type="button" onClick={does} className={LOOK}>
                <ActionContent {...action} />
              </button>
            )}
          </PermissionGuard>
        ))}
      </div>
    </CardContent>
  </Card>
);

/**
 * The texts are cut with an ellipsis when they don't fit, which needs min-w-0 on their flex
 * parent; the icon and the arrow keep their size.
 */
const ActionContent = ({ title, description, icon: Icon }: Pick<QuickAction, 'title' | 'description' | 'icon'>) => (
  <>
    <span className="flex size-8 shrink-0 items-center justify-center rounded-control bg-accent-soft text-accent-tone">
      <Icon className="size-4" />
    </span>
    <span className="min-w-0 flex-1">
      <span className="block truncate font-medium">{title}</span>
      <span className="block truncate text-xs text-secondary">{description}</span>
    </span>
    <ArrowRight aria-hidden className="size-4 shrink-0 text-secondary" />
  </>
);
