/** Explains everything that a role can be granted. */
import { useDeferredValue, useMemo, useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { BACK_TO_SETTINGS } from '@/common/page/ways-back';
import { Accordion } from '@/common/ui/controls/accordion';
import { Card, CardDescription, CardTitle } from '@/common/ui/display/card';
import { Input } from '@/common/ui/fields/input';
import { GuideModuleItem } from './guide-module-item';
import { buildPermissionGuide, GUIDE_TOTAL } from './permission-guide';

/**
 * The titles are also the React keys of the cards, so they must differ. The const assertion keeps
 * each entry a pair, which lets the page destructure title and text with their types.
 */
const GUIDE_INTRO_CARDS = [
  [
    'Pantallas y pestañas',
    'Se ven o no. Dar una sección entera da también lo que se añada después dentro de ella; dar sólo algunas pestañas, no.',
  ],
  ['Acciones', 'Un botón con nombre (cobrar, aprobar, eliminar). Nunca se heredan: cada una se concede aparte.'],
  [
    'Cifras',
    'Un importe o un dato delicado: se ve, sale con asteriscos o se oculta. «Protegida en servidor» quiere decir que sin su permiso el dato ni siquiera llega a la computadora.',
  ],
] as const;

/**
 * The search state lives in SearchableGuide and not here, so typing doesn't render the header and
 * the introductory cards again.
 */
export const PermissionGuidePage = () => (
  <PermissionGuard
    access="settings.permission_guide"
    fallback={
      <PermissionDenied
        {...BACK_TO_SETTINGS}
        subtitle="No tienes permisos para ver esta guía"
        description="Necesitas la Guía de Permisos de Configuración para acceder a esta sección."
      />
    }
  >
    <Page>
      <PageHeader
        {...BACK_TO_SETTINGS}
        title="Guía de Permisos"
        subtitle="Qué es cada cosa que se concede en un rol y qué permite"
      />
      <div className="grid gap-3 md:grid-cols-3">
        {GUIDE_INTRO_CARDS.map(([title, text]) => (
          <Card key={title} className="gap-1 p-4">
            <CardTitle>{title}</CardTitle>
            <CardDescription>{text}</CardDescription>
          </Card>
        ))}
      </div>
      <SearchableGuide />
    </Page>
  </PermissionGuard>
);

/**
 * The text exists twice: the input shows what was typed at once, while the results, the counter
 * and the open modules follow the deferred copy.
 */
function SearchableGuide() {
  const [typed, setTyped] = useState('');
  // The first letter of a search unfolds hundreds of entries, which must not hold up the next one.
  const search = useDeferredValue(typed);
  // Module keys that were unfolded by hand. A search neither reads nor changes them, so clearing
  // it brings back the modules that were open before.
  const [unfolded, setUnfolded] = useState<string[]>([]);
  // The memo is what makes deferring pay off: the urgent render after a keystroke still has the
  // old search and reuses its groups, so the tree is not filtered again before the letter appears.
  const groups = useMemo(() => buildPermissionGuide(search), [search]);
  const found = groups.flatMap(({ modules }) => modules);
  // Derived from the deferred text, so the counter and the unfolding switch in the same render as
  // the groups. Spaces alone are no search.
  const isSearching = search.trim() !== '';
  // Counts pages as well as items, to be comparable with GUIDE_TOTAL. A search that finds one
  // action under a page that doesn't match itself therefore shows 2, not 1.
  const count = found.reduce((sum, module) => sum + module.count, 0);
  // While searching, the accordion's value is every module found, and changes by the user are
  // ignored: results stay unfolded and can't be folded one by one. Without a search it is
  // controlled by the user's own list.
  return (
    <>
      <div className="flex items-center gap-3">
        <Input
          type="search"
          aria-label="Buscar en la guía"
          placeholder="Busca una pantalla, un botón o un permiso («Socios: crear»)"
          className="max-w-md"
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
        />
        <p role="status" className="text-sm whitespace-nowrap text-secondary tabular-nums">
          {isSearching ? `${count} de ${GUIDE_TOTAL} elementos` : `${GUIDE_TOTAL} elementos`}
        </p>
      </div>
      {found.length === 0 && (
        <p className="p-6 text-center wrap-anywhere text-secondary">Nada coincide con «{search}».</p>
      )}
      <Accordion
        multiple
        className="flex flex-col gap-3"
        value={isSearching ? found.map(({ key }) => key) : unfolded}
        onValueChange={(keys) => !isSearching && setUnfolded(keys as string[])}
      >
        {groups.map(({ label, modules }) => (
          <div key={label}>
            {label && <h2 className="mb-2 px-1 text-sm font-medium text-secondary">{label}</h2>}
            <Card className="px-4">
              {modules.map((module) => (
                <GuideModuleItem key={module.key} module={module} />
              ))}
            </Card>
          </div>
        ))}
      </Accordion>
    </>
  );
}
