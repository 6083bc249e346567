/** Makes variants of products that were on sale separately: of a new product, or of one that has variants already. */
import { useId, useMemo, useState } from 'react';
import { ActionError, messageForUser } from '@/common/async/action-error';
import type { Read } from '@/common/async/read';
import { type Action, useAction } from '@/common/async/use-action';
import { useRows } from '@/common/replica/use-rows';
import { matchesSearch } from '@/common/text/search';
import { Button } from '@/common/ui/controls/button';
import { DataView } from '@/common/ui/feedback/data-view';
import { SkeletonRows } from '@/common/ui/feedback/skeleton';
import { toast } from '@/common/ui/feedback/toast';
import { Checkbox } from '@/common/ui/fields/checkbox';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { FORM_DIALOG_CLASS, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { GuardedDialog } from '@/common/ui/forms/guarded-dialog';
import { useDialogEdits } from '@/common/ui/forms/user-changes';
import { toggleInList } from '@/common/ui/lists/filter-criteria';
import { DialogCancel, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';
import { productsQueryKeys } from '@/features/inventory/records/public/products-queries';
import {
  existingGroupsOf,
  GROUPABLE_SQL,
  type GroupableProduct,
  groupableOf,
  type GroupingProposal,
  proposalOf,
} from '../variants/grouping/grouping-choice';
import { eliminarGrupoVacio } from './delete-emptied-group';
import { contarVariantes, TIPOS_DE_VARIANTE } from './variant-count';
import { leerGrupoDeVariantes } from './variant-groups';
import { productVariantGroupsLocalService as service } from './variant-groups-local-service';
import {
  LARGO_MAXIMO_DE_VARIANTE,
  limpiarEspacios,
  nombreCompletoDeVariante,
  siguientePosicion,
} from './variant-names';

interface AgruparVariantesDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/** Its choices end with it. It stays open while it saves. */
export function AgruparVariantesDialog({ open, onOpenChange }: AgruparVariantesDialogProps) {
  // The action merely runs the function it is given; `Grouping` passes its own `save`. It lives
  // out here because the dialog needs the pending state to stay open, and the form inside needs it
  // to lock its fields.
  const saving = useAction((save: () => Promise<void>) => save());
  return (
    <GuardedDialog open={open} mustStay={saving.isPending} onOpenChange={onOpenChange}>
      <DialogContent size="wide" className={FORM_DIALOG_CLASS}>
        <Grouping saving={saving} onDone={() => onOpenChange(false)} />
      </DialogContent>
    </GuardedDialog>
  );
}

/**
 * Stands among the group ids as a value of the select. No group is found under it, which leaves
 * the target null and means a new product.
 */
const NEW_GROUP = 'new';
/**
 * Keeps a large catalogue from rendering a row for each product. The rest is reached by searching,
 * since the search runs before the cut.
 */
const MOST_SHOWN = 200;

interface GroupingProps {
  saving: Action<() => Promise<void>, void>;
  /**
   * Called after a partial failure too, but not when the save as a whole threw.
   */
  onDone: () => void;
}

/**
 * Keeps only ids and typed texts as state and derives the selected products, the target and the
 * proposed names from the current rows on each render. A change in the rows therefore shows
 * without any copying between states.
 */
function Grouping({ saving, onDone }: GroupingProps) {
  const read = useRows([...productsQueryKeys.PRODUCTS, 'agrupar-variantes'], GROUPABLE_SQL, [], {
    transform: groupableOf,
  });
  const products = read.data;
  // While the rows are loading there are no groups, so the target is a new product.
  const groups = useMemo(() => existingGroupsOf(products ?? []), [products]);
  const [selectedIds, setSelectedIds] = useState<readonly string[]>([]);
  const [targetId, setTargetId] = useState(NEW_GROUP);
  // Null means that nobody has typed a name, so the proposal can supply one. A cleared field is
  // the empty string, which is a different state.
  const [typedName, setTypedName] = useState<string | null>(null);
  const [newAxis, setNewAxis] = useState('Sabor');
  // Keyed by product id and not by position, so a text stays with its product when others are
  // added or removed, and is still there if the product is unticked and ticked again. Replace the
  // map when changing it; React wouldn't notice a change made in place.
  const [typedVariants, setTypedVariants] = useState<ReadonlyMap<string, string>>(new Map());

  // The target and the type of variant aren't listed: they can be chosen only after a product was
  // selected, and the selection counts as an edit already.
  useDialogEdits({ selectedIds, typedName, typedVariants });

  // One that somebody else grouped or deleted meanwhile drops out.
  const selected = selectedIds.flatMap((id) => products?.find((one) => one.id === id && !one.group) ?? []);
  // Also null when the chosen group has vanished from the rows; the form then falls back to making
  // a new product.
  const target = groups.find(({ id }) => id === targetId) ?? null;
  // An existing group brings its own type of variant. The one picked for a new product is kept,
  // and returns if the user switches back.
  const axis = target ? target.optionName : newAxis;
  const proposal = proposalOf({ selected, target, typedName, typedVariants });
  const { name, variants, faults, minimum, isReady } = proposal;

  // Handles its own errors, so a failed save ends the pending state with the dialog open and the
  // choices in place for another try.
  async function save() {
    // `variants` runs parallel to `selected`: the name at position 2 belongs to the third product.
    // Both must come from the same render, and neither may be sorted or filtered alone.
    const members = selected.map(({ id: productId }, at) => ({ productId, variantName: variants[at]! }));
    try {
      // Both ways end in a list of outcomes, so what follows needn't know which was taken.
      const outcomes = target ? await join(target, members) : await start({ name, optionName: axis }, members);
      // Products are grouped one by one, so some can fail while others succeed. With three chosen
      // and one failed, the warning speaks of «un producto» and the other two stay grouped; the
      // success toast needs zero failures.
      const failed = outcomes.filter(({ ok }) => !ok).length;
      if (failed > 0) toast.warning(`No se pudo agrupar ${failed === 1 ? 'un producto' : `${failed} productos`}`);
      else
        toast.success(`${limpiarEspacios(name)} con ${contarVariantes(axis, outcomes.length)}`, {
          description: 'En la caja ya se ven en una sola tarjeta.',
        });
      onDone();
    } catch (error) {
      toast.error('No se pudo agrupar', { description: messageForUser(error, 'Inténtalo de nuevo.') });
    }
  }

  // Shown only while the proposal isn't ready. Too few products is named first; with enough of
  // them, the hint points to the marked names. The minimum comes from the proposal.
  const hint =
    selected.length < minimum
      ? `Elige al menos ${minimum === 1 ? 'un producto' : 'dos productos'}.`
      : 'Revisa los nombres marcados.';
  return (
    <form
      noValidate
      className="flex min-h-0 flex-col"
      onSubmit={(event) => {
        // Keeps the browser from sending the form and reloading the page.
        event.preventDefault();
        // Checked here as well as on the button, so a submit that arrives during a save doesn't
        // start a second one.
        if (isReady && !saving.isPending) saving.mutate(save);
      }}
    >
      <FormDialogHeader
        title="Agrupar variantes"
        description="Junta productos que son el mismo con distinto sabor, tamaño o color. Conservan su código, su SKU, su stock y sus ventas; en la caja salen en una sola tarjeta."
      />
      <div className="min-h-0 flex-1 overflow-y-auto px-6 pb-4">
        <fieldset disabled={saving.isPending} className="flex flex-col gap-4">
          <LooseProducts
            read={read}
            selectedIds={selectedIds}
            onToggle={(id) => setSelectedIds((ids) => toggleInList(ids, id))}
          />
          {selected.length > 0 && (
            <section aria-label="Producto con variantes" className="flex flex-col gap-1.5">
              <div className="grid gap-x-4 gap-y-1.5 sm:grid-cols-2">
                <Field label="Agregar a" className={target ? 'sm:col-span-2' : undefined}>
                  <SelectField value={target?.id ?? NEW_GROUP} onValueChange={setTargetId}>
                    <SelectItem value={NEW_GROUP}>Un producto con variantes nuevo</SelectItem>
                    {groups.map((group) => (
                      <SelectItem key={group.id} value={group.id}>
                        {group.name} ({contarVariantes(group.optionName, group.variantes.length)})
                      </SelectItem>
                    ))}
                  </SelectField>
                </Field>
                {!target && (
                  <>
                    <Field label="Tipo de variante">
                      <SelectField value={newAxis} onValueChange={setNewAxis}>
                        {TIPOS_DE_VARIANTE.map(([type]) => (
                          <SelectItem key={type} value={type}>
                            {type}
                          </SelectItem>
                        ))}
                      </SelectField>
                    </Field>
                    <Field label="Nombre del producto" mark="required" error={faults.base} className="sm:col-span-2">
                      <Input
                        autoComplete="off"
                        placeholder="Ej. MONSTER"
                        value={name}
                        onChange={({ target: field }) => {
                          // From here on the typed text counts, even when it is empty.
                          setTypedName(field.value);
                          // Variant names typed for the old base name are dropped, so the proposal
                          // works them all out anew for this one.
                          setTypedVariants(new Map());
                        }}
                      />
                    </Field>
                  </>
                )}
              </div>
              <h3 className="text-sm font-medium">{contarVariantes(axis, selected.length)}</h3>
              <VariantNames
                selected={selected}
                proposal={proposal}
                onType={(id, text) => setTypedVariants((typed) => new Map([...typed, [id, text]]))}
              />
            </section>
          )}
        </fieldset>
      </div>
      <DialogFooter hint={!isReady && hint}>
        <DialogCancel disabled={saving.isPending} />
        <Button type="submit" isLoading={saving.isPending} disabled={!isReady}>
          {saving.isPending ? 'Agrupando…' : selected.length > 0 ? `Agrupar ${selected.length}` : 'Agrupar'}
        </Button>
      </DialogFooter>
    </form>
  );
}

/**
 * Taken from the service's own parameter, so a change in its shape shows up as a type error in
 * both `join` and `start`.
 */
type Members = Parameters<typeof service.agruparExistentes>[1];

/** After the variants that the product has by now. */
async function join(group: { id: string; name: string }, members: Members) {
  // Reads the group again instead of relying on the rows on screen: another desk may have added
  // variants, and the new positions must follow the ones stored now.
  const { grupo, variantes } = await leerGrupoDeVariantes(group.id);
  // Thrown and not returned as an outcome, so the caller keeps the dialog open and another target
  // can be chosen.
  if (!grupo) throw new ActionError('Ese producto con variantes ya no existe.');
  // The members are numbered on from here in the order they were selected: with `first` at 4,
  // three of them get 4, 5 and 6.
  const first = siguientePosicion(variantes);
  const variants = members.map(({ productId: id, variantName }, at) => ({
    id,
    variantName,
    variantPosition: first + at,
  }));
  // The selected products don't belong to this group yet. This one call both names and places
  // them, with `ligar` set; nothing else here attaches them.
  return service.renombrarVariantes(grupo, variants, { ligar: true });
}

/**
 * Creates the group and moves the products into it. A missing group is an error for the whole
 * save, while failures of single products are returned for the caller to count.
 */
async function start(group: Parameters<typeof service.agruparExistentes>[0], members: Members) {
  const { grupo, resultados, error } = await service.agruparExistentes(group, members);
  // `||` and not `??`, so an empty message gives way to the general text too.
  if (!grupo) throw new ActionError(error || 'No se pudo crear el producto');
  // If not one product got in, the group just created would stay behind with no variants, so it is
  // deleted. One success out of three is enough to keep it. The outcomes are returned either way,
  // and the caller warns about the failures.
  if (!resultados.some(({ ok }) => ok)) await eliminarGrupoVacio(grupo.id);
  return resultados;
}

interface LooseProductsProps {
  read: Read<GroupableProduct[]>;
  selectedIds: readonly string[];
  onToggle: (id: string) => void;
}

/**
 * The search text lives here, so typing in it re-renders the list and not the variant names below.
 * It narrows what is shown, not what is selected: a ticked product that the search hides stays
 * selected.
 */
function LooseProducts({ read, selectedIds, onToggle }: LooseProductsProps) {
  const [search, setSearch] = useState('');
  // Prefix for the checkbox ids, which tie each label to its box without clashing with ids
  // elsewhere on the page.
  const id = useId();
  return (
    <div className="flex flex-col gap-2">
      <Input
        type="search"
        aria-label="Buscar productos para agrupar"
        placeholder="Buscar productos por nombre o SKU…"
        value={search}
        onChange={({ target }) => setSearch(target.value)}
        // It would submit the form.
        onKeyDown={(event) => event.key === 'Enter' && event.preventDefault()}
      />
      <div className="flex h-52 flex-col overflow-y-auto rounded-control border border-line">
        <DataView
          read={read}
          what="los productos"
          isEmpty={(all) => all.every(({ group }) => group)}
          loading={<SkeletonRows rows={5} columns={2} />}
          empty={<p className="m-auto text-sm text-secondary">No hay productos sueltos</p>}
        >
          {(all) => {
            // The order matters: grouped products go first, then those that don't match, and the
            // cut comes last. Cutting before the search would make a match in row 201 impossible
            // to find.
            const found = all
              .filter(({ name, sku, group }) => !group && matchesSearch([name, sku], search))
              .slice(0, MOST_SHOWN);
            // Loose products exist but none matches. Having none at all is caught before by
            // `isEmpty`, which is also true for an empty list.
            if (found.length === 0)
              return <p className="m-auto text-sm text-secondary">Nada coincide con la búsqueda</p>;
            return (
              <ul>
                {found.map((product) => (
                  <li key={product.id} className="flex h-9 items-center gap-3 px-3 hover:bg-hovered">
                    <Checkbox
                      id={`${id}-${product.id}`}
                      aria-label={`Elegir ${product.name}`}
                      checked={selectedIds.includes(product.id)}
                      onCheckedChange={() => onToggle(product.id)}
                    />
                    <label htmlFor={`${id}-${product.id}`} className="flex min-w-0 flex-1 items-center gap-3">
                      <span className="min-w-0 flex-1 truncate">{product.name}</span>
                      <span className="font-mono text-xs text-secondary">{product.sku}</span>
                    </label>
                  </li>
                ))}
              </ul>
            );
          }}
        </DataView>
      </div>
    </div>
  );
}

interface VariantNamesProps {
  selected: readonly GroupableProduct[];
  proposal: GroupingProposal;
  onType: (productId: string, text: string) => void;
}

/**
 * Goes through the products by position, as `variants` and the `indice` of each fault do. An error
 * takes the place of the preview of the full name, and a blank variant gets no preview.
 */
const VariantNames = ({ selected, proposal: { name, variants, faults }, onType }: VariantNamesProps) => (
  <ul className="flex flex-col">
    {selected.map((product, at) => {
      // The proposal was made from this same `selected`, so there is a name at each position.
      const variant = variants[at]!;
      const error = faults.variantes.find(({ indice }) => indice === at)?.mensaje;
      return (
        <li key={product.id}>
          <Field
            label={product.name}
            error={error}
            hint={!error && limpiarEspacios(variant) && `Quedará: ${nombreCompletoDeVariante(name, variant)}`}
          >
            <Input
              aria-label={`Variante de ${product.name}`}
              autoComplete="off"
              maxLength={LARGO_MAXIMO_DE_VARIANTE}
              value={variant}
              onChange={({ target }) => onType(product.id, target.value)}
            />
          </Field>
        </li>
      );
    })}
  </ul>
);
