/** A section of the administration: one card for each of its screens that the user may open. */
import { ArrowRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useDrawnAccess } from '@/common/access-guards/use-drawn-access';
import type { AccessKey } from '@/common/access/access-tree';
import { firstAllowedPath } from '@/common/access/session-access';
import { isDesktopApp } from '@/common/desktop-app';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { PageLink } from '@/common/ui/controls/page-link';

interface AdminIndexItem {
  path: string;
  label: string;
  description: string;
  icon: ReactNode;
  /**
   * Asked by the guard around the card, apart from `path`, from which the link's target is found.
   */
  access: AccessKey;
  /**
   * Left out, the card is offered in a plain browser too.
   */
  requiresDesktop?: boolean;
}

export interface AdminIndexPageProps {
  title: string;
  description: string;
  /** In the order of the cards. */
  items: readonly AdminIndexItem[];
}

/**
 * Finds a target for each item first and draws the cards from both lists, matched by position. An
 * item gets null if it needs the desktop program and this is a browser, or if `firstAllowedPath`
 * finds nothing for it. The list of targets therefore keeps the length and order of `items`;
 * filtering it would pair cards with the wrong links.
 */
export function AdminIndexPageLayout({ title, description, items }: AdminIndexPageProps) {
  // One target a card, so that the grid renders again only when one of them changes.
  const targets = useDrawnAccess((access) =>
    items.map(({ path, requiresDesktop }) =>
      requiresDesktop && !isDesktopApp() ? null : firstAllowedPath(access, path),
    ),
  );
  // With targets such as null, `/a`, null the section opens with one card at most. If none is
  // left, or `items` is empty, the user gets the denial under the section's own title instead of
  // an empty grid.
  if (!targets.some(Boolean))
    return <PermissionDenied title={title} description="No tienes permisos para acceder a esta sección." />;
  return (
    <Page>
      <PageHeader title={title} subtitle={description} />
      <ul className="grid gap-3 md:grid-cols-2 xl:grid-cols-3">
        {items.map((item, index) => {
          // The same position as in `items`, so the index must come from the unfiltered list.
          const target = targets[index];
          // Without a target the whole list item is left out, and no gap stays in the grid.
          return (
            target && (
              <li key={item.path} className="grid">
                <PermissionGuard access={item.access}>
                  <AdminIndexCard item={item} target={target} />
                </PermissionGuard>
              </li>
            )
          );
        })}
      </ul>
    </Page>
  );
}

/** The target may lie below the card's own screen, when only a part of it is granted. */
const AdminIndexCard = ({ item, target }: { item: AdminIndexItem; target: string }) => (
  <PageLink
    href={target}
    title={item.description}
    className="glass-card group flex items-start gap-3 p-4 transition-[border-color] hover:border-line-strong"
  >
    <span
      aria-hidden
      className="flex size-9 shrink-0 items-center justify-center rounded-control bg-recessed text-secondary group-hover:bg-accent-soft group-hover:text-accent-tone [&_svg]:size-4.5"
    >
      {item.icon}
    </span>
    <span className="min-w-0 flex-1">
      <span className="block text-lg font-semibold">{item.label}</span>
      <span className="mt-0.5 line-clamp-2 text-sm text-secondary">{item.description}</span>
    </span>
    <ArrowRight
      aria-hidden
      className="mt-0.5 size-4 shrink-0 text-secondary transition-[translate] group-hover:translate-x-0.5 group-hover:text-accent-tone"
    />
  </PageLink>
);
