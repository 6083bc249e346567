/** Offers the look of a ready-made category to those that have its name and no icon yet. */
import { createElement, useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useAction } from '@/common/async/use-action';
import { useGymContext } from '@/common/session/use-gym-context';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { type StyleCandidate, styleCandidatesOf } from '../category-suggestions';
import { readDismissedStyles, saveDismissedStyles } from '../dismissed-styles';
import { iconNamed } from './category-icons';
import { CATEGORY_TEXT, estiloDeCategoria } from './category-look';
import { useProductCategoryLookup, useUpdateProductCategory } from './product-categories';

/**
 * Banner is a component of its own so that its hooks, with the category query and the read of the
 * stored dismissals, run only once the guard renders it.
 */
export const CategoryStyleSuggestion = () => (
  <PermissionGuard access="resources.inventory.categories.edit">
    <Banner />
  </PermissionGuard>
);

/**
 * The candidates are worked out anew on each render from the live categories and the dismissed
 * ids. Nothing has to be removed by hand: a category leaves the list once its new icon arrives
 * through the query or its id is dismissed.
 */
function Banner() {
  const { gymId } = useGymContext();
  // The function form makes the read from local storage happen on mount only, not on every render.
  // Without a gym the set starts empty.
  const [dismissed, setDismissed] = useState(() => (gymId ? readDismissedStyles(gymId) : new Set<string>()));
  const { data: categories = [] } = useProductCategoryLookup();
  const updating = useUpdateProductCategory();
  const candidates = styleCandidatesOf(categories, dismissed);
  const count = candidates.length;

  // Works on the list it was called with, so the totals stay right even if the candidates shrink
  // while the updates are running.
  const applying = useAction(async (wanted: readonly StyleCandidate[]) => {
    let failures = 0;
    for (const { category, suggestion } of wanted) {
      const { iconUrl, color, colorDark } = suggestion;
      // A colour that the gym chose itself stays.
      const data = category.color ? { iconUrl } : { iconUrl, color, colorDark };
      // One update at a time, and a failure is only counted, so the remaining categories still get
      // their turn. If one of three fails, failures is 1, updated is 2 and the message says '2 de
      // 3 actualizadas'.
      await updating.mutateAsync({ id: category.id, data }).catch(() => failures++);
    }
    const updated = wanted.length - failures;
    if (failures > 0)
      toast.error('No se pudo aplicar a todas', {
        description: `${updated} de ${wanted.length} actualizadas. El aviso sigue para las que faltan.`,
      });
    else toast.success(`Estilo aplicado a ${updated === 1 ? '1 categoría' : `${updated} categorías`}`);
  });

  // Saving replaces the stored list, so the earlier dismissals have to be included or they would
  // be lost. The state is set as well, which empties the candidates and hides the banner at once;
  // without a gym the dismissal lasts only as long as the component.
  function dismiss() {
    const all = new Set([...dismissed, ...candidates.map(({ category }) => category.id)]);
    setDismissed(all);
    if (gymId) saveDismissedStyles(gymId, all);
  }

  // Has to stay below the hooks: returning before them would change their number between renders,
  // which React does not allow.
  if (count === 0) return null;
  return (
    <Alert
      title={
        count === 1
          ? '1 categoría sin ícono coincide con una sugerida'
          : `${count} categorías sin ícono coinciden con las sugeridas`
      }
      action={
        <>
          <Button variant="neutral" text size="small" disabled={applying.isPending} onClick={dismiss}>
            Ahora no
          </Button>
          <Button
            variant="neutral"
            size="small"
            isLoading={applying.isPending}
            onClick={() => applying.mutate(candidates)}
          >
            {applying.isPending ? 'Aplicando...' : 'Aplicar estilo'}
          </Button>
        </>
      }
    >
      <p>
        Les ponemos el ícono y el color de la sugerida. Puedes cambiarlos después; las que ya tienen ícono no se tocan.
      </p>
      <ul className="mt-1.5 flex flex-wrap gap-1.5">
        {candidates.map(({ category, suggestion }) => {
          // The same test as when applying, so the chip previews the result: a category with a
          // colour of its own keeps both of its shades, and only the icon is the suggested one.
          const { color, colorDark } = category.color ? category : suggestion;
          return (
            <li
              key={category.id}
              style={estiloDeCategoria(color, colorDark)}
              className="flex items-center gap-1.5 rounded-full border border-line bg-control px-2 py-0.5 text-xs"
            >
              {createElement(iconNamed(suggestion.iconUrl)!, {
                size: 12,
                'aria-hidden': true,
                className: CATEGORY_TEXT,
              })}
              {category.name}
            </li>
          );
        })}
      </ul>
    </Alert>
  );
}
