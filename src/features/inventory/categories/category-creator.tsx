/** Adds categories: several ready-made ones at once, each adjusted if wanted, or one of the user's own. */
import { useState } from 'react';
import { messageForUser } from '@/common/async/action-error';
import { useAction } from '@/common/async/use-action';
import { countOf } from '@/common/text/counts';
import { normalizarIdentidad } from '@/common/text/identity';
import { Button } from '@/common/ui/controls/button';
import { CancelButton } from '@/common/ui/controls/cancel-button';
import { Tabs, TabsList, TabsTrigger } from '@/common/ui/controls/tabs';
import { Alert } from '@/common/ui/feedback/alert';
import { DataView } from '@/common/ui/feedback/data-view';
import { toast } from '@/common/ui/feedback/toast';
import { Form } from '@/common/ui/forms/form';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { useDialogEdits } from '@/common/ui/forms/user-changes';
import { DialogCancel, DialogFooter } from '@/common/ui/overlays/dialog';
import type { ProductCategory } from '@main/powersync/tables/row-types';
import { CategoryFields, type CategoryFormValues, EMPTY_CATEGORY, esquemaDeCategoria } from './category-form';
import { CATEGORIAS_SUGERIDAS, type SuggestedCategory } from './category-suggestions';
import { useCreateProductCategory, useProductCategoryLookup } from './public/product-categories';
import { type CategoryDraft, type CategorySelection, ListaDeCategoriasSugeridas } from './suggestion-list';

export type CreatorTab = 'sugeridas' | 'personalizada';

interface AltaDeCategoriasProps {
  pestanaInicial?: CreatorTab;
  /** Before the first of several is written. */
  onEmpezar?: () => void;
  /** Once all that were wanted are written. */
  onCreadas?: () => void;
  onCancelar?: () => void;
  /** "Cancelar" closes the dialog around. */
  enDialogo?: boolean;
  columnas?: 2 | 3;
}

/**
 * `isEmpty` is false even for a gym without categories, because adding the first one is just what
 * this view is for. `Creator` is mounted with the list already read, so it can compare names from
 * its first render.
 */
export const AltaDeCategorias = (props: AltaDeCategoriasProps) => (
  <DataView read={useProductCategoryLookup()} isEmpty={() => false} what="las categorías" empty={null} className="p-6">
    {(categories) => <Creator {...props} categories={categories} />}
  </DataView>
);

/**
 * The key is left out because it becomes the draft's key in the selection. What remains can be
 * edited without touching the suggestion.
 */
const borradorDeSugerida = ({ key: _, ...look }: SuggestedCategory): CategoryDraft => ({
  ...look,
  isDiscountable: true,
  editada: false,
});

/** What was left empty is absent. */
const inputOf = ({ name, description, iconUrl, color, colorDark, isDiscountable }: CategoryFormValues) => ({
  name,
  description: description || undefined,
  iconUrl: iconUrl || undefined,
  color: color || undefined,
  colorDark: colorDark || undefined,
  isActive: true,
  isDiscountable,
});

/**
 * Holds both tabs and the state they share. Ready-made categories are collected in `selection` and
 * written together by `adding`. The form on the other tab either writes a category of the user's
 * own at once, or, while `edited` is set, only changes a draft in `selection`.
 */
function Creator(props: AltaDeCategoriasProps & { categories: readonly ProductCategory[] }) {
  const { pestanaInicial = 'sugeridas', onEmpezar, onCreadas, onCancelar, enDialogo, columnas, categories } = props;
  const [tab, setTab] = useState<CreatorTab>(pestanaInicial);
  // Drafts by suggestion key. The Map is never changed in place: React would see the same object
  // and not render again.
  const [selection, setSelection] = useState<CategorySelection>(new Map());
  // Null means that the form makes a category of the user's own.
  const [edited, setEdited] = useState<SuggestedCategory | null>(null);
  useDialogEdits({ selection });
  const form = useZodForm(esquemaDeCategoria, EMPTY_CATEGORY);
  const creating = useCreateProductCategory();

  // Names are compared in normalised form, so a suggestion counts as owned even when the gym
  // spells it a little differently. This is worked out on each render and so follows the list as
  // it changes.
  const owned = new Set(categories.map(({ name }) => normalizarIdentidad(name)));
  const available = CATEGORIAS_SUGERIDAS.filter(({ name }) => !owned.has(normalizarIdentidad(name)));
  const ownedCount = CATEGORIAS_SUGERIDAS.length - available.length;
  // `every` is true for an empty list, so without the length check a gym that owns all suggestions
  // would see them all as chosen.
  const areAllChosen = available.length > 0 && available.every(({ key }) => selection.has(key));

  // Writes the drafts one after another and goes on after a failure. If 2 of 5 fail, the message
  // says "3 de 5 agregadas" and those 2 stay selected with their adjustments, so pressing the
  // button again sends only them.
  const adding = useAction(async (chosen: CategorySelection) => {
    onEmpezar?.();
    const failed = new Map<string, CategoryDraft>();
    for (const [key, draft] of chosen)
      await creating.mutateAsync(inputOf(draft)).catch(() => {
        failed.set(key, draft);
      });
    // After full success this is an empty Map, which also clears the selection.
    setSelection(failed);
    const created = chosen.size - failed.size;
    // Returns before `onCreadas`, which must wait until a run ends without failures.
    if (failed.size > 0)
      return void toast.error('No se pudieron agregar todas', {
        description: `${created} de ${chosen.size} agregadas. Las que faltan siguen seleccionadas.`,
      });
    toast.success(created === 1 ? 'Categoría agregada' : `${created} categorías agregadas`);
    onCreadas?.();
  });

  // Going back to the suggestions drops whatever the form held and ends the editing of a
  // suggestion. The next visit to the form then starts with an empty category.
  function showTab(next: CreatorTab) {
    if (next === 'sugeridas') {
      form.restart();
      setEdited(null);
    }
    setTab(next);
  }

  function toggle(suggestion: SuggestedCategory) {
    const next = new Map(selection);
    // `delete` tells whether the key was there, so one call both tests and removes. Choosing a
    // suggestion again starts from its original look: adjustments made before are gone.
    if (!next.delete(suggestion.key)) next.set(suggestion.key, borradorDeSugerida(suggestion));
    setSelection(next);
  }

  // Choosing all adds fresh drafts only for what is missing, so drafts already adjusted keep their
  // changes. When all are chosen, the same action empties the selection.
  const toggleAll = () =>
    setSelection(
      areAllChosen
        ? new Map()
        : new Map([
            ...selection,
            ...available
              .filter(({ key }) => !selection.has(key))
              .map((suggestion) => [suggestion.key, borradorDeSugerida(suggestion)] as const),
          ]),
    );

  // The suggestion must already be selected, since its draft is what fills the form. It sets the
  // tab directly, as the form and `edited` are prepared here.
  function edit(suggestion: SuggestedCategory) {
    const { editada: _, ...values } = selection.get(suggestion.key)!;
    form.reset(values);
    setEdited(suggestion);
    setTab('personalizada');
  }

  // A name is taken if the gym owns it or another selected draft uses it, even though that draft
  // isn't written yet. The draft being edited is left out, or saving it under its unchanged name
  // would be refused.
  function isTaken(name: string) {
    const wanted = normalizarIdentidad(name);
    const drafts = [...selection].filter(([key]) => key !== edited?.key);
    return owned.has(wanted) || drafts.some(([, draft]) => normalizarIdentidad(draft.name) === wanted);
  }

  // Returns true only when the values were accepted. Each refusal or failure has already told the
  // user why, by a field error or a toast.
  async function save(values: CategoryFormValues) {
    if (isTaken(values.name)) {
      form.setError('name', { message: 'Ya tienes una categoría con ese nombre' });
      return false;
    }
    if (edited) {
      // Nothing is written to the catalogue here. The key is already in the Map, so the new draft
      // replaces the old one and keeps its place in the order.
      setSelection(new Map([...selection, [edited.key, { ...values, editada: true }]]));
      return true;
    }
    try {
      await creating.mutateAsync(inputOf(values));
    } catch (error) {
      const description = messageForUser(error, 'No se pudo agregar la categoría');
      toast.error('Error al agregar categoría', { description });
      return false;
    }
    toast.success('Categoría agregada', { description: `La categoría ${values.name} ha sido agregada.` });
    return true;
  }

  // `save` leaves `edited` set, so it still tells here which of the two was saved. An adjusted
  // suggestion leads back to the list. The user's own category empties the form and reports that
  // the work is done.
  function afterSaving() {
    if (edited) return showTab('sugeridas');
    form.restart();
    onCreadas?.();
  }

  const isBusy = adding.isPending;
  // Each tab passes its own busy state. Outside a dialog and without `onCancelar` there is no
  // button at all.
  const cancel = (isDisabled: boolean) =>
    enDialogo ? (
      <DialogCancel disabled={isDisabled} />
    ) : (
      onCancelar && <CancelButton disabled={isDisabled} onClick={onCancelar} />
    );
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <div className="px-6 pb-3">
        <Tabs value={tab} onValueChange={(next) => showTab(next as CreatorTab)}>
          <TabsList aria-label="Tipo de categoría">
            <TabsTrigger value="sugeridas" disabled={isBusy || form.isBusy}>
              Sugeridas
            </TabsTrigger>
            <TabsTrigger value="personalizada" disabled={isBusy || form.isBusy}>
              {edited ? 'Editar sugerida' : 'Personalizada'}
            </TabsTrigger>
          </TabsList>
        </Tabs>
      </div>
      {tab === 'sugeridas' ? (
        <>
          <div className="flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto px-6 pt-0.5 pb-4">
            <ListaDeCategoriasSugeridas
              seleccion={selection}
              existentes={owned}
              onAlternar={toggle}
              onEditar={edit}
              onAlternarTodas={toggleAll}
              todasElegidas={areAllChosen}
              columnas={columnas}
              disabled={isBusy}
            />
            <p className="text-sm text-secondary">
              ¿No está la que buscas?{' '}
              <button
                type="button"
                disabled={isBusy}
                onClick={() => showTab('personalizada')}
                className="font-medium text-accent-tone hover:underline"
              >
                Crea una personalizada
              </button>
            </p>
          </div>
          <DialogFooter
            hint={
              countOf(selection.size, 'seleccionada', 'seleccionadas') +
              (ownedCount > 0 ? ` · ${ownedCount} ya las tienes` : '')
            }
          >
            {cancel(isBusy)}
            <Button disabled={selection.size === 0} isLoading={isBusy} onClick={() => adding.mutate(selection)}>
              {isBusy ? 'Agregando...' : addLabelOf(selection.size)}
            </Button>
          </DialogFooter>
        </>
      ) : (
        <Form form={form} onSubmit={save} onSaved={afterSaving} className="flex min-h-0 flex-1 flex-col">
          <div className="grid min-h-0 flex-1 content-start gap-y-1.5 overflow-y-auto px-6 pt-0.5 pb-2">
            {edited && (
              <Alert className="mb-2">
                Estás ajustando la sugerida «{edited.name}». Se agrega cuando vuelvas a la lista y pulses «Agregar».
              </Alert>
            )}
            <CategoryFields form={form} />
          </div>
          <DialogFooter>
            {edited ? (
              <CancelButton onClick={() => showTab('sugeridas')}>Volver sin cambios</CancelButton>
            ) : (
              cancel(form.isBusy)
            )}
            <Button type="submit" isLoading={form.isBusy}>
              {edited ? 'Guardar cambios' : form.isBusy ? 'Guardando...' : 'Guardar Categoría'}
            </Button>
          </DialogFooter>
        </Form>
      )}
    </div>
  );
}

/**
 * Zero has its own label because the button is shown, disabled, before anything is chosen.
 */
function addLabelOf(count: number): string {
  if (count === 0) return 'Agregar categorías';
  return count === 1 ? 'Agregar 1 categoría' : `Agregar ${count} categorías`;
}
