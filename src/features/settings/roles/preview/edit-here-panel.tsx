/** The side panel of "Editar aquí": all that can be decided about the current screen, also what it doesn't show now. */
import { Lock, X } from 'lucide-react';
import { routeNodeKey } from '@/common/access/session-access';
import { canGive, SOLO_PUEDES_DAR_TEXT } from '@/common/rules/roles/give-rule';
import { nodeLabel } from '@/common/rules/roles/node-labels';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { IconButton } from '@/common/ui/controls/icon-button';
import { GrantCheckbox, joinNotes } from '../controls/grant-checkbox';
import { RoleActionsCard } from '../controls/role-actions-card';
import { RoleFiguresCard } from '../controls/role-figures-card';
import { RoleTabsCard } from '../controls/role-tabs-card';
import { useEditorGrants, useGiverView, useRoleEditorStore } from '../model/editor-store';
import { grantCoverage } from '../model/grant-views';
import { moduleKeyOf, modulePages, owningPageKey, type PageEntry } from '../model/tree-lookups';
import { useBackToEditor } from './use-back-to-editor';

const HEADING = 'mb-1 text-sm font-semibold';

/** It takes the route's pattern, not the address: a member's page is governed by "/members/:id", not by "/members". */
export function EditHerePanel({ routePattern }: { routePattern: string }) {
  // Without a node for the route, the module's pages and the current page are both left out; the
  // notice, the legend and the way to the full editor remain.
  const key = routeNodeKey(routePattern);
  // The flag matters only below the "lg" width, where the closed panel gets "max-lg:hidden"; on
  // wider screens the panel shows whatever its value.
  const { panelOpen, setPanelOpen } = useRoleEditorStore();
  const backToEditor = useBackToEditor();
  // The first entry is the module's own page, so the section list below starts from the second and
  // is skipped when there is no other.
  const pages = key ? modulePages(moduleKeyOf(key)) : [];
  // A tab has no entry of its own, so the search goes by the nearest module or section at or above
  // the node. When no entry matches, the page's cards are left out.
  const page = key && pages.find((entry) => entry.key === owningPageKey(key));
  // The scrolling body is keyed by the node, so moving to a screen with another node mounts it
  // afresh, scrolled to the top, and not with the state of the last one.
  return (
    <aside
      aria-label="Lo que no está a la vista"
      className={mergeClassNames(
        'absolute inset-y-0 right-0 z-30 flex w-80 max-w-[90vw] flex-col border-l border-line bg-card',
        !panelOpen && 'max-lg:hidden',
      )}
    >
      <header className="flex items-start gap-2 border-b border-line p-4">
        <div className="min-w-0 flex-1">
          <h2 className="font-display text-xl font-semibold">{key ? nodeLabel(moduleKeyOf(key)) : 'Esta pantalla'}</h2>
          <p className="text-sm text-secondary">Lo que no está a la vista en esta pantalla</p>
        </div>
        <IconButton
          label="Plegar el panel"
          icon={<X aria-hidden />}
          className="lg:hidden"
          onClick={() => setPanelOpen(false)}
        />
      </header>
      <div key={key} className="relative flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto p-4">
        {!key && (
          <p className="text-secondary">
            Esta pantalla no tiene permisos propios: la ve cualquiera que entre a la app.
          </p>
        )}
        {pages.length > 1 && <Sections sections={pages.slice(1)} />}
        {page && <PageItems page={page} />}
        <div>
          <h3 className={HEADING}>Leyenda</h3>
          <p className="text-xs text-secondary">
            Línea punteada: se puede tocar para decidir. Atenuado: no lo verá.{' '}
            <Lock role="img" aria-label="Candado" className="inline size-3" /> protegida en servidor: el dato no llega a
            su computadora.
          </p>
        </div>
      </div>
      <footer className="border-t border-line p-3">
        <Button variant="neutral" className="w-full" onClick={backToEditor}>
          Abrir el editor completo
        </Button>
      </footer>
    </aside>
  );
}

/**
 * Shows the nested sections as one flat list. Those right under the module have depth 1 and no
 * mark; from depth 2 on, the label starts with a dot.
 */
function Sections({ sections }: { sections: readonly PageEntry[] }) {
  const grants = useEditorGrants();
  const giver = useGiverView();
  return (
    <div>
      <h3 className={HEADING}>Secciones</h3>
      <ul aria-label="Secciones del módulo">
        {sections.map(({ key, depth }) => {
          const coverage = grantCoverage(grants, key);
          // Only a section with no grant at all can be refused. One that is granted in part stays
          // enabled even if the giver couldn't open it whole.
          const isRefused = coverage === 'none' && !canGive(giver, key, 'open');
          // A partial grant is shown as ticked, and only "(parcial)" in the label tells it from a
          // full one.
          return (
            <GrantCheckbox
              key={key}
              k={key}
              label={`${depth > 1 ? '· ' : ''}${nodeLabel(key)}${coverage === 'some' ? ' (parcial)' : ''}`}
              checked={coverage !== 'none'}
              disabled={isRefused}
              notes={joinNotes(isRefused && SOLO_PUEDES_DAR_TEXT)}
            />
          );
        })}
      </ul>
    </div>
  );
}

/**
 * The page's lists already include what lies under its tabs, but not what belongs to its
 * subsections; those have entries of their own.
 */
function PageItems({ page }: { page: PageEntry }) {
  // One object is spread into the three cards, so they work from the same grants. The hook call
  // inside the literal must stay unconditional, like any other.
  const card = { page, grants: useEditorGrants(), editable: true };
  return (
    <div>
      <h3 className={HEADING}>En «{nodeLabel(page.key)}»</h3>
      <div className="flex flex-col gap-2">
        <RoleTabsCard {...card} />
        <RoleActionsCard {...card} />
        <RoleFiguresCard {...card} />
      </div>
    </div>
  );
}
