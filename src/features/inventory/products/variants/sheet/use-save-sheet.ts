/** Saves the variants sheet, and takes single variants out of the product or deletes them. */
import { ActionError, messageForUser } from '@/common/async/action-error';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { toast } from '@/common/ui/feedback/toast';
import type { Product } from '@main/powersync/tables/row-types';
import { eliminarGrupoVacio } from '../../public/delete-emptied-group';
import { useRegistrarLote } from '../../public/product-batches';
import { useEliminarProducto } from '../../public/use-product-changes';
import { contarVariantes } from '../../public/variant-count';
import { leerCodigosDeProductos, leerGrupoDeVariantes } from '../../public/variant-groups';
import {
  productVariantGroupsLocalService as service,
  type ResultadoDeVariante,
  type VariantGroupInput,
} from '../../public/variant-groups-local-service';
import {
  type ContextoDeEdicion,
  type ContextoDeGuardado,
  datosDelGrupo,
  planearEdicion,
  type ValoresValidos,
  variantesNuevas,
} from './save-plan';
import type { useGroupCleanUp } from './use-group-clean-up';

const TRY_AGAIN = 'Inténtalo de nuevo.';

/**
 * A count of 1 gives `one` as it stands, so that text must carry its own number word; other
 * counts, 0 included, are put before `many`. With 'una variante no' and 'variantes no', 1 gives
 * "una variante no" and 3 gives "3 variantes no".
 */
const plural = (count: number, one: string, many: string) => (count === 1 ? one : `${count} ${many}`);

interface SavedOutcome {
  failedCount: number;
  failedLotCount: number;
  label: string;
  verb: 'agregado' | 'actualizado';
  /** Something else has told of the success. */
  sinExito?: boolean;
}

/**
 * The two checks are independent. A failed variant takes the place of the success toast, while
 * failed lots add a second toast to whichever came before. `sinExito` silences the success alone;
 * both warnings still show.
 */
function avisarResultadoDeGuardado({ failedCount, failedLotCount, label, verb, sinExito }: SavedOutcome): void {
  if (failedCount > 0)
    toast.warning(`${label}: ${plural(failedCount, 'una variante no', 'variantes no')} se pudo guardar`, {
      description: 'Revisa la lista de productos e inténtalo de nuevo.',
    });
  else if (!sinExito) toast.success(`Producto ${verb}`, { description: `${label}.` });
  if (failedLotCount > 0)
    toast.warning('Sin caducidad en algunos sabores', {
      description: 'No se pudo registrar el lote inicial de todos: agrégalo desde su ficha.',
    });
}

/** A variant that was written several times counts once. */
const failuresIn = (outcomes: readonly ResultadoDeVariante[]) =>
  new Set(outcomes.flatMap(({ ok, productId }, at) => (ok ? [] : (productId ?? at)))).size;

interface SaveOptions {
  groupId: string | undefined;
  cleanUp: ReturnType<typeof useGroupCleanUp>;
  /** Drops the row of a variant that has left. */
  onLeft: (productId: string) => void;
}

/**
 * The caller leaves out the group, its variants and the codes because `edit` reads these itself at
 * the moment of saving.
 */
export type EdicionDeLaHoja = Omit<ContextoDeEdicion, 'group' | 'variants' | 'codes'>;

/**
 * Saving goes to `create` or `edit` by `groupId`. Either one throws to keep the sheet open; when
 * it returns, the sheet closes, even if single variants failed and only a warning told of them.
 * The other two actions write at once, without waiting for the save button: first the write, then
 * `onLeft` drops the row, then `cleanUp` checks whether the group was left empty.
 */
export function useSaveSheet({ groupId, cleanUp, onLeft }: SaveOptions) {
  const registering = useRegistrarLote();
  const deleting = useEliminarProducto();
  const leaving = useLocalWrite({ write: service.quitarDeVariantes, failure: TRY_AGAIN });
  const renaming = useLocalWrite({
    write: ({ id, changes }: { id: string; changes: Partial<VariantGroupInput> }) =>
      service.actualizarGrupo(id, changes),
    failure: 'No se pudo renombrar el producto',
  });

  /** The lots of the initial stock. Answers how many could not be stored. */
  async function registerLots(
    { batchExpirationDate: expirationDate }: ValoresValidos,
    stocks: readonly (number | undefined)[],
    outcomes: readonly ResultadoDeVariante[],
  ): Promise<number> {
    let failedCount = 0;
    if (!expirationDate) return failedCount;
    for (const [at, { productId }] of outcomes.entries()) {
      // Stocks and outcomes are matched by position, so both must come from the same variants in
      // the same order. Stocks 5, 0 and 3 give two lots; if the third outcome has no product id,
      // only the first is registered.
      const quantity = stocks[at] ?? 0;
      if (!productId || quantity <= 0) continue;
      // A rejected lot is counted and the loop goes on. The variants are already stored here, so
      // throwing would report the whole product as failed and leave the sheet open for a second
      // creation.
      await registering.mutateAsync({ productId, quantity, expirationDate }).catch(() => failedCount++);
    }
    return failedCount;
  }

  async function create(context: ContextoDeGuardado): Promise<void> {
    const { values } = context;
    const group = datosDelGrupo(values);
    const variants = variantesNuevas(context, context.rows);
    const { grupo, resultados, error } = await service.crearProductoConVariantes(group, variants);
    const failedCount = failuresIn(resultados);
    // Three outcomes with one failure leave 2. An empty list of outcomes leaves 0 and is handled
    // like a product of which nothing was saved.
    const writtenCount = resultados.length - failedCount;
    // This check comes before the clean-up below, which needs the id of a group that exists.
    if (!grupo) throw new ActionError(error || 'No se pudo crear el producto');
    if (writtenCount === 0) {
      // Nothing was saved, so the sheet stays as typed.
      await eliminarGrupoVacio(grupo.id);
      throw new ActionError(resultados[0]?.error ?? 'No se pudo crear el producto');
    }
    const failedLotCount = await registerLots(
      values,
      variants.map(({ currentStock }) => currentStock),
      resultados,
    );
    // Counts the variants that were written, not those typed, so the text stays true after a
    // partial failure.
    const label = `${group.name} con ${contarVariantes(group.optionName, writtenCount)}`;
    avisarResultadoDeGuardado({ failedCount, failedLotCount, label, verb: 'agregado' });
  }

  async function edit(id: string, context: EdicionDeLaHoja): Promise<void> {
    // Read again when saving, since the variants may have changed while the sheet was open. The
    // plan is made against these rows, not against those the sheet was opened with.
    const { grupo, variantes } = await leerGrupoDeVariantes(id);
    if (!grupo) throw new ActionError('Este producto ya no existe: otra caja lo eliminó');
    const codes = await leerCodigosDeProductos();
    const plan = planearEdicion({ ...context, group: grupo, variants: variantes, codes });
    // If the rename rejects, `edit` ends here, before any variant has been written.
    if (plan.groupChanges) await renaming.mutateAsync({ id, changes: plan.groupChanges });
    const updated = await service.actualizarVariantes(plan.patches);
    const added: ResultadoDeVariante[] = [];
    // Each variant is awaited before the next one starts, and the outcomes keep the order of the
    // plan.
    for (const variant of plan.added) added.push(await service.agregarVariante({ id, name: plan.groupName }, variant));
    const hasAdded = added.some(({ ok }) => ok);
    if (hasAdded) cleanUp.setPending(false);

    // A group found without variants ends in one of three ways. If a new one was stored, it stays.
    // If there was nothing to add, it is deleted here and the usual messages are skipped. If there
    // were additions and all failed, it stays and is marked as pending further down.
    if (variantes.length === 0 && !hasAdded && plan.added.length === 0) {
      cleanUp.setPending(false);
      cleanUp.tellDeleting();
      const { success } = await service.eliminarGrupo(id);
      const others = 'Otra caja los quitó o los eliminó mientras editabas';
      toast.warning('Este producto ya no tenía sabores', {
        description: success ? `${others}; el producto se eliminó.` : `${others}.`,
      });
      return;
    }
    if (variantes.length === 0 && !hasAdded) cleanUp.setPending(true);
    if (plan.goneCount > 0)
      toast.warning(
        plan.goneCount === 1
          ? 'Se guardó, salvo un sabor que ya no pertenecía a este producto'
          : `Se guardó, salvo ${plan.goneCount} sabores que ya no pertenecían a este producto`,
        {
          description: 'Otra caja lo quitó o lo eliminó mientras editabas: no se volvió a crear.',
        },
      );
    // The warning about variants that are gone already says that the rest was saved, hence
    // `sinExito`. Lots are registered only on creation, so their count is 0 here.
    avisarResultadoDeGuardado({
      failedCount: failuresIn(updated) + failuresIn(added),
      failedLotCount: 0,
      label: datosDelGrupo(context.values).name,
      verb: 'actualizado',
      sinExito: plan.goneCount > 0,
    });
  }

  /** Answers whether the sheet has closed; a failure is told and leaves it open. */
  const guardarHojaDeVariantes = (context: EdicionDeLaHoja | ContextoDeGuardado): Promise<boolean> =>
    cleanUp.whileSaving(async () => {
      try {
        // The cast is needed because checking `groupId` does not narrow the type of `context`. A
        // caller with a `groupId` must pass the full editing context.
        await (groupId === undefined ? create(context) : edit(groupId, context as EdicionDeLaHoja));
      } catch (error) {
        const title = groupId === undefined ? 'Error al agregar el producto' : 'Error al guardar los cambios';
        toast.error(title, { description: messageForUser(error, TRY_AGAIN) });
        return false;
      }
      cleanUp.close();
      return true;
    });

  async function quitarDeLaHoja({ id, name }: Product): Promise<void> {
    try {
      // The row is dropped only after this write has succeeded; on failure it stays in the sheet
      // and can be tried again.
      await leaving.mutateAsync(id);
    } catch (error) {
      toast.error('No se pudo quitar', { description: messageForUser(error, TRY_AGAIN) });
      return;
    }
    onLeft(id);
    toast.success(`${name} quedó como producto suelto`);
    await cleanUp.revisarGrupoVacio(id);
  }

  async function eliminarDeLaHoja({ id, name }: Product): Promise<void> {
    try {
      await deleting.mutateAsync(id);
    } catch (error) {
      toast.error('No se pudo eliminar', { description: messageForUser(error, TRY_AGAIN) });
      return;
    }
    onLeft(id);
    // Awaited before any message, because the text depends on whether the group went along with
    // its last variant. When it no longer existed, nothing more is said here.
    const outcome = await cleanUp.revisarGrupoVacio(id);
    if (outcome === 'ya-no-existia') return;
    if (outcome === 'borrado') toast.success('Producto eliminado', { description: `${name} era su última variante.` });
    else if (cleanUp.isPending() && cleanUp.isShown())
      toast.success(`${name} eliminado`, { description: 'Guarda para conservar el producto con los sabores nuevos.' });
    else toast.success(`${name} eliminado`);
  }

  return { guardarHojaDeVariantes, quitarDeLaHoja, eliminarDeLaHoja };
}
