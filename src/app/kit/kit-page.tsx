/** The kit page: one tab for each file of `groups/`, and a sample list page. */
import { QueryClientProvider } from '@tanstack/react-query';
import { createQueryClient } from '@/common/create-query-client';
import { PowerSyncContext } from '@/common/replica/adapter';
import { ThemeMenu } from '@/common/theme/theme-menu';
import { Toaster } from '@/common/ui/feedback/toaster';
import { TooltipProvider } from '@/common/ui/overlays/tooltip';
import { EMPTY_REPLICA } from './empty-replica';
import { ListPage } from './list-page';
import type { KitGroup } from './section';

/**
 * Cuts the id out of the path: './groups/tables.tsx' loses 9 characters in front and 4 behind,
 * which leaves 'tables'. Renaming a file therefore changes its hash. Loading is eager, so the
 * groups are ready as plain values when this module runs.
 */
const GROUPS = Object.entries(import.meta.glob<KitGroup>('./groups/*.tsx', { eager: true, import: 'group' })).map(
  ([file, group]) => ({ ...group, id: file.slice('./groups/'.length, -'.tsx'.length) }),
);

/**
 * The id 'list' has no file, and a groups/list.tsx would clash with it.
 */
export const KIT_TABS = [...GROUPS, { id: 'list', title: 'Página de lista' }];

/**
 * Made once for the module, since a client made inside KitPage would lose its cache with each
 * render.
 */
const cache = createQueryClient();

function GroupPage({ tab }: { tab: string }) {
  // An unknown or missing hash shows the first group. The navigation compares with group.id rather
  // than tab, so that group is also the one highlighted.
  const group = GROUPS.find(({ id }) => id === tab) ?? GROUPS[0]!;
  return (
    <div className="glass-canvas min-h-dvh">
      <header className="flex items-center gap-4 px-5 py-4">
        <h1 className="font-display text-2xl font-semibold">Kit</h1>
        <nav className="flex flex-1 flex-wrap gap-1">
          {KIT_TABS.map(({ id, title }) => (
            <a
              key={id}
              href={`#${id}`}
              aria-current={id === group.id ? 'page' : undefined}
              className="rounded-control px-2.5 py-1.5 text-secondary hover:bg-hovered aria-[current]:bg-accent aria-[current]:text-on-accent"
            >
              {title}
            </a>
          ))}
        </nav>
        <ThemeMenu />
      </header>
      <main key={group.id} className="grid grid-cols-2 items-start gap-3 px-4 pb-4">
        {group.sections.map((Section, index) => (
          <Section key={index} />
        ))}
      </main>
    </div>
  );
}

/**
 * 'list' must be caught here, because GroupPage would find no such group and show the first.
 */
export const KitPage = ({ tab }: { tab: string }) => (
  <QueryClientProvider client={cache}>
    <PowerSyncContext value={EMPTY_REPLICA}>
      <Toaster>
        <TooltipProvider>{tab === 'list' ? <ListPage /> : <GroupPage tab={tab} />}</TooltipProvider>
      </Toaster>
    </PowerSyncContext>
  </QueryClientProvider>
);
