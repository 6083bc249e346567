/** One module of the editor with its pages. A search that doesn't match the module itself keeps only the pages it found. */
import type { AccessGrants } from '@/common/access/effective-access';
import { nodeLabel } from '@/common/rules/roles/node-labels';
import { accessDef, itemsOfPage, modulePages, subdivisionKind, type PageEntry } from '../model/tree-lookups';
import { CoverageControl, useCoverageChoice } from './coverage-control';
import { RolePageCard } from './role-page-card';

interface RoleModuleSectionProps {
  root: string;
  grants: AccessGrants;
  editable: boolean;
  /**
   * Undefined when there is no entry for this module in the search, and then all its pages are
   * shown.
   */
  matches: ReadonlySet<string> | undefined;
}

const EDITABLE_HELP = 'Elige qué secciones ve y, dentro de cada una, qué pestañas, acciones y cifras.';
const READ_ONLY_HELP = 'Qué secciones ve y, dentro de cada una, qué pestañas, acciones y cifras.';

/**
 * What remains after taking out `root` goes unchanged to every page card, so a new prop here
 * reaches them as well.
 */
export function RoleModuleSection({ root, ...card }: RoleModuleSectionProps) {
  const { grants, editable, matches } = card;
  const choice = useCoverageChoice(grants, root);
  // A match on the module itself lifts the filter. With matches of the module and page A all pages
  // stay; with page A alone only A does.
  const isFiltering = matches !== undefined && !matches.has(root);
  // A page also stays for a match in one of its tabs, actions or figures, since those are found
  // inside its card.
  const pageMatches = (page: PageEntry) =>
    !isFiltering || [page.key, ...itemsOfPage(page)].some((key) => matches.has(key));
  // The module's own page, at depth 0, is listed only if it has items: its coverage is decided in
  // the header above, so its card would be empty. Deeper pages are listed even without items,
  // because whether they are seen is still to be decided.
  const pages = modulePages(root).filter(
    (page) => (page.depth > 0 || itemsOfPage(page).length > 0) && pageMatches(page),
  );
  // `isPicking` is handed down only to the page at depth 0, which has no coverage control to learn
  // it from. An empty list has two messages, as it can come from the search or from a module
  // without further parts.
  return (
    <section aria-label={nodeLabel(root)} className="@container flex min-w-0 flex-col gap-3">
      <header className="flex flex-wrap items-start justify-between gap-x-4 gap-y-2 px-1">
        <div className="min-w-48 flex-1">
          <h2 className="font-display text-xl font-semibold">{nodeLabel(root)}</h2>
          <p className="text-sm text-secondary">
            {accessDef(root)!.help ?? (editable ? EDITABLE_HELP : READ_ONLY_HELP)}
          </p>
        </div>
        <CoverageControl k={root} choice={choice} editable={editable} />
      </header>
      {choice.isPicking && (
        <p role="status" className="px-1 text-sm text-accent-tone">
          Elige abajo qué {subdivisionKind(root) === 'tabs' ? 'pestañas' : 'secciones'} verá.
        </p>
      )}
      {pages.map((page) => (
        <RolePageCard key={page.key} page={page} isModulePicking={page.depth === 0 && choice.isPicking} {...card} />
      ))}
      {pages.length === 0 && (
        <p className="px-1 text-secondary">
          {isFiltering
            ? 'Ninguna pantalla de este módulo coincide con la búsqueda.'
            : 'Este módulo no tiene nada más que decidir.'}
        </p>
      )}
    </section>
  );
}
