/** One module of the guide: its pages, and what can be granted on each. */
import type { AccessNodeDef, AccessNodeKind } from '@/common/access/define-node';
import { nodeLabel } from '@/common/rules/roles/node-labels';
import { countOf } from '@/common/text/counts';
import { AccordionContent, AccordionItem, AccordionTrigger } from '@/common/ui/controls/accordion';
import { Badge } from '@/common/ui/display/badge';
import { GrantedApartBadge } from '../controls/granted-apart-badge';
import { pairLabel } from '../model/labels';
import { accessDef } from '../model/tree-lookups';
import type { GuideModule, GuidePage } from './permission-guide';

/**
 * Partial, because pages don't appear as rows and need no label. A kind that is missing here would
 * give its row an empty badge, so add the label before letting a new kind into a page's items.
 */
const GUIDE_KIND_LABELS: Partial<Record<AccessNodeKind, string>> = {
  tab: 'Pestaña',
  action: 'Acción',
  figure: 'Cifra',
};

/**
 * Indexed by page depth: depth 2 gives 'ml-8'. The classes are written out whole because Tailwind
 * generates only those it finds literally in the source; a name assembled from the number would
 * get no style.
 */
const INDENTS = ['', 'ml-4', 'ml-8', 'ml-12'];

/**
 * The module key doubles as the accordion value, so the list of open modules kept by the guide
 * page must hold these same keys. The count arrives already reduced to the search: two pages with
 * 3 and 0 items show as 5.
 */
export const GuideModuleItem = ({ module: { key, count, pages } }: { module: GuideModule }) => (
  <AccordionItem value={key}>
    <AccordionTrigger className="hover:no-underline">
      <span className="flex-1">{nodeLabel(key)}</span>{' '}
      <span className="text-sm font-normal text-secondary tabular-nums">{countOf(count, 'elemento', 'elementos')}</span>
    </AccordionTrigger>
    <AccordionContent className="flex flex-col gap-3">
      {pages.map((page) => (
        <GuidePageSection key={page.key} page={page} />
      ))}
    </AccordionContent>
  </AccordionItem>
);

/**
 * Nested pages come as siblings in one flat list, so the left margin alone shows which page lies
 * inside another.
 */
function GuidePageSection({ page: { key, depth, items } }: { page: GuidePage }) {
  // The assertion holds because the keys come from the access tree itself, through
  // buildPermissionGuide. A key from elsewhere could be undefined and throw at the first use of
  // its label.
  const def = accessDef(key)!;
  // Depth is capped at the last indent: a page at depth 5 gets index 3, 'ml-12', instead of an
  // undefined class.
  return (
    <div className={`flex flex-col gap-1 rounded-control border border-line p-3 ${INDENTS[Math.min(depth, 3)]}`}>
      <div className="flex flex-wrap items-center gap-2">
        <h4 className="font-semibold">{def.label}</h4>
        {def.route && <code className="rounded-sm bg-recessed px-1.5 text-xs text-secondary">{def.route}</code>}
        <GrantedApartBadge k={key} />
      </div>
      <Explanation def={def} />
      {items.length > 0 && (
        <ul className="mt-1">
          {items.map((item) => (
            <GuideItemRow key={item} def={accessDef(item)!} />
          ))}
        </ul>
      )}
    </div>
  );
}

const GuideItemRow = ({ def }: { def: AccessNodeDef }) => (
  <li className="grid grid-cols-[4.5rem_1fr] gap-x-2 border-t border-line py-2 last:pb-0">
    <Badge color={def.kind === 'action' ? 'blue' : 'default'}>{GUIDE_KIND_LABELS[def.kind]}</Badge>
    <div className="flex min-w-0 flex-col gap-1">
      <p className="flex flex-wrap items-center gap-2 font-medium">
        {def.label}
        <GrantedApartBadge k={def.key} />
      </p>
      <Explanation def={def} />
      {def.kind === 'figure' && <FigureFallbackBadges def={def} />}
    </div>
  </li>
);

/**
 * Shared by pages and items. Each required pair is also its React key, so a node must not list the
 * same pair twice.
 */
const Explanation = ({ def: { help, requires } }: { def: AccessNodeDef }) => (
  <>
    {help && <p className="text-sm text-secondary">{help}</p>}
    <p className="flex flex-wrap items-center gap-1.5 text-xs text-secondary">
      {requires.length === 0 ? 'No pide ningún permiso propio' : 'Pide:'}
      {requires.map((pair) => (
        <Badge key={pair} outline>
          {pairLabel(pair)}
        </Badge>
      ))}
    </p>
  </>
);

/**
 * Any fallback other than 'mask' reads as hidden. The other two badges exclude each other and need
 * money: a masked money figure that is serverProtected shows the asterisks badge and the green
 * one, while a figure without money shows just the first.
 */
const FigureFallbackBadges = ({ def: { fallback, money, serverProtected } }: { def: AccessNodeDef }) => (
  <p className="flex flex-wrap gap-1.5">
    <Badge>{fallback === 'mask' ? 'Sin permiso: *****' : 'Sin permiso: oculta'}</Badge>
    {money && serverProtected && (
      <Badge color="green" title="Sin su permiso, el servidor no manda el dato a la computadora.">
        Dinero · protegida en servidor
      </Badge>
    )}
    {money && !serverProtected && (
      <Badge color="orange" title="El dato llega igual a la computadora: ocultarlo es sólo de pantalla.">
        Dinero · sólo de pantalla
      </Badge>
    )}
  </p>
);
