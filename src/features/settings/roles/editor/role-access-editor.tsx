/** The list of modules with its search, beside the module that is being decided. */
import { memo, useMemo, useRef, useState } from 'react';
import type { AccessGrants } from '@/common/access/effective-access';
import { nodeLabel } from '@/common/rules/roles/node-labels';
import { Card } from '@/common/ui/display/card';
import { Input } from '@/common/ui/fields/input';
import { grantCoverage, type Coverage } from '../model/grant-views';
import { moduleGroups, searchAccessTree } from '../model/tree-lookups';
import { RoleModuleSection } from './role-module-section';
import { RoleSummary } from './role-summary';

/**
 * Read once, when the module loads: the groups depend on neither the role nor the viewer's typing.
 */
const GROUPS = moduleGroups();
/**
 * Keeps the order of the groups, so the first match found in it is also the topmost one in the
 * list.
 */
const MODULES = GROUPS.flatMap(({ modules }) => modules);

const MODULE_STATUS_TEXTS: Record<Coverage, string> = { all: 'Todo', some: 'Parcial', none: 'Sin acceso' };
const DOTS: Record<Coverage, string> = { all: 'bg-success', some: 'bg-warning', none: 'bg-line-strong' };

/** Memoized, so that typing the role's name doesn't draw it again. */
export const RoleAccessEditor = memo(function RoleAccessEditor({
  grants,
  editable,
}: {
  grants: AccessGrants;
  editable: boolean;
}) {
  // The last module that was clicked, not necessarily the one on screen: a search may hide it, and
  // `shown` then stands in for it. The list of modules must not be empty.
  const [chosen, setChosen] = useState(MODULES[0]!);
  const [search, setSearch] = useState('');
  const top = useRef<HTMLDivElement>(null);
  // Maps a module's key to the set of keys that matched inside it. The list shows the size of that
  // set in place of the module's status, and the section on the right filters its pages with it.
  const found = useMemo(() => searchAccessTree(search), [search]);
  // A search of blanks alone counts as no search, so every module stays listed with its status.
  const isSearching = search.trim() !== '';
  const isListed = (key: string) => !isSearching || found.has(key);
  // Worked out on each render instead of stored, so clearing the search brings the clicked module
  // back. With B chosen and a search that finds only A and C, A is shown. When nothing is found, B
  // stays, and without matches its section isn't filtered.
  const shown = isListed(chosen) ? chosen : (MODULES.find(isListed) ?? chosen);

  // Selects a module and, only if the top of the editor has scrolled out above the window, brings
  // it back into view.
  function choose(key: string) {
    setChosen(key);
    // The list stays in sight far down a long module; the next one must begin at its top.
    if (top.current!.getBoundingClientRect().top < 0) top.current!.scrollIntoView();
  }

  // The section is keyed by the module shown, so moving to another one mounts it afresh. Without
  // the key, a "some" that was chosen but not yet granted in one module would carry over to the
  // next.
  return (
    <div ref={top} className="grid scroll-mt-4 items-start gap-3 md:grid-cols-[18.5rem_1fr]">
      <Card aria-label="Módulos" className="gap-2 p-2 pt-3 md:sticky md:top-4 md:max-h-[calc(100dvh-2rem)]">
        <RoleSummary grants={grants} modules={MODULES} />
        <Input
          type="search"
          aria-label="Buscar en los permisos"
          placeholder="Buscar pantalla, pestaña o acción"
          className="shrink-0"
          value={search}
          onChange={({ target }) => setSearch(target.value)}
        />
        <div className="-m-1 min-h-0 overflow-y-auto p-1">
          {GROUPS.filter(({ modules }) => modules.some(isListed)).map(({ label, modules }) => (
            <div key={modules[0]}>
              {label && <p className="px-2 pt-2 pb-1 text-xs font-medium text-secondary">{label}</p>}
              {modules.filter(isListed).map((key) => (
                <button
                  key={key}
                  type="button"
                  aria-current={key === shown}
                  className="flex h-7.5 w-full items-center gap-2 rounded-control px-2 text-left hover:bg-hovered aria-[current=true]:bg-accent-soft aria-[current=true]:font-medium"
                  onClick={() => choose(key)}
                >
                  <span aria-hidden className={`size-1.5 shrink-0 rounded-full ${DOTS[grantCoverage(grants, key)]}`} />
                  <span className="flex-1 truncate">{nodeLabel(key)}</span>{' '}
                  <span className="text-xs font-normal text-secondary tabular-nums">
                    {isSearching ? found.get(key)!.size : MODULE_STATUS_TEXTS[grantCoverage(grants, key)]}
                  </span>
                </button>
              ))}
            </div>
          ))}
          {isSearching && found.size === 0 && (
            <p role="status" className="p-2 text-sm wrap-anywhere text-secondary">
              Nada coincide con «{search.trim()}».
            </p>
          )}
        </div>
      </Card>
      <RoleModuleSection key={shown} root={shown} grants={grants} editable={editable} matches={found.get(shown)} />
    </div>
  );
});
