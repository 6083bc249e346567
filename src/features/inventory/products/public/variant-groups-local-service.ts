/**
 * Writes products with variants into the replica. Each variant is a product of its own; its group holds the name that
 * they share. Every write is awaited before the next, so that the uploads keep their order.
 */
import { buildDelete, buildInsert, buildUpdate } from '@/common/powersync/write-builders';
import { writeLocally } from '@/common/replica/write-locally';
import { useAuthStore } from '@/common/session/session';
import type { EnvelopeError, ResultEnvelope } from '@main/bridge/envelope';
import { productVariantGroups } from '@main/powersync/tables/products.tables';
import type { ProductVariantGroup } from '@main/powersync/tables/row-types';
import { type ProductChanges, type ProductInput, productsLocalService } from './products-local-service';
import { acotarPosicion, limpiarEspacios, nombreCompletoDeVariante } from './variant-names';

export interface VariantGroupInput {
  name: string;
  /** What tells the variants apart: "Sabor". */
  optionName?: string | null;
}

type Group = Pick<ProductVariantGroup, 'id' | 'name'>;

/** Its full name and its group are set by the writer. */
export interface VariantInput extends Omit<ProductInput, 'name' | 'variantGroupId' | 'variantName'> {
  variantName: string;
}

export interface ResultadoDeVariante {
  variantName: string;
  ok: boolean;
  /** Absent when a new variant wasn't written. */
  productId?: string;
  /** For the user. */
  error?: string;
}

export interface ResultadoDeGrupo {
  /** Null when it couldn't be written; then nothing else was. */
  grupo: ProductVariantGroup | null;
  resultados: ResultadoDeVariante[];
  error?: string;
}

const cleanAxis = (axis: string | null | undefined) => limpiarEspacios(axis ?? '') || null;

/** A technical reason is in the log. */
const reasonOf = ({ isForUser, message }: EnvelopeError, fallback: string) => (isForUser ? message : fallback);

const outcomeOf = (
  variantName: string,
  answer: ResultEnvelope<{ id: string }>,
  fallback: string,
  productId?: string,
): ResultadoDeVariante => {
  if (answer.success) return { variantName, ok: true, productId: answer.data.id };
  console.error('[Products] A variant was not written:', answer.error.message);
  return { variantName, ok: false, productId, error: reasonOf(answer.error, fallback) };
};

const NOT_CREATED = 'No se pudo crear el producto';
const NOT_UPDATED = 'No se pudo actualizar el producto';

interface RenamedVariant {
  id: string;
  variantName: string;
  /** Left as it is when absent. */
  variantPosition?: number;
}

export const productVariantGroupsLocalService = {
  crearGrupo({ name, optionName }: VariantGroupInput): Promise<ResultEnvelope<ProductVariantGroup, null>> {
    const now = new Date().toISOString();
    const group = {
      id: crypto.randomUUID(),
      gymId: useAuthStore.getState().currentGymContext?.gymId ?? null,
      name: limpiarEspacios(name),
      optionName: cleanAxis(optionName),
      createdAt: now,
      updatedAt: now,
      isSynced: false,
    };
    return writeLocally(
      [buildInsert(productVariantGroups.name, group)],
      { ...group, deletedAt: null },
      'No se pudo crear el producto con variantes',
    );
  },

  /** Only what is given changes; an empty `optionName` clears it. */
  actualizarGrupo: (id: string, { name, optionName }: Partial<VariantGroupInput>) =>
    writeLocally(
      [
        buildUpdate(productVariantGroups, id, {
          name: name === undefined ? undefined : limpiarEspacios(name),
          optionName: optionName === undefined ? undefined : cleanAxis(optionName),
        }),
      ],
      undefined,
      'No se pudo actualizar el producto con variantes',
    ),

  /** Its products stay as they are. */
  eliminarGrupo: (id: string) =>
    writeLocally(
      [buildDelete(productVariantGroups.name, id)],
      undefined,
      'No se pudo eliminar el producto con variantes',
    ),

  async agregarVariante(group: Group, { variantName: name, ...input }: VariantInput): Promise<ResultadoDeVariante> {
    const variantName = limpiarEspacios(name);
    const answer = await productsLocalService.create({
      ...input,
      name: nombreCompletoDeVariante(group.name, variantName),
      variantGroupId: group.id,
      variantName,
      variantPosition: input.variantPosition == null ? null : acotarPosicion(input.variantPosition),
    });
    return outcomeOf(variantName, answer, NOT_CREATED);
  },

  async crearProductoConVariantes(
    group: VariantGroupInput,
    variants: readonly VariantInput[],
  ): Promise<ResultadoDeGrupo> {
    const created = await this.crearGrupo(group);
    if (!created.success) return { grupo: null, resultados: [], error: reasonOf(created.error, NOT_CREATED) };
    const resultados: ResultadoDeVariante[] = [];
    for (const [place, variant] of variants.entries())
      resultados.push(
        await this.agregarVariante(created.data, { ...variant, variantPosition: variant.variantPosition ?? place }),
      );
    return { grupo: created.data, resultados };
  },

  /** Names each product after the group; with `ligar` it also joins it. */
  async renombrarVariantes(
    group: Group,
    variants: readonly RenamedVariant[],
    { ligar = false } = {},
  ): Promise<ResultadoDeVariante[]> {
    const outcomes: ResultadoDeVariante[] = [];
    for (const { id, variantName: name, variantPosition } of variants) {
      const variantName = limpiarEspacios(name);
      const answer = await productsLocalService.update(id, {
        name: nombreCompletoDeVariante(group.name, variantName),
        variantName,
        variantGroupId: ligar ? group.id : undefined,
        variantPosition: variantPosition === undefined ? undefined : acotarPosicion(variantPosition),
      });
      outcomes.push(outcomeOf(variantName, answer, NOT_UPDATED, id));
    }
    return outcomes;
  },

  /** Makes variants, in this order, of products that are on sale already. */
  async agruparExistentes(
    group: VariantGroupInput,
    members: readonly { productId: string; variantName: string }[],
  ): Promise<ResultadoDeGrupo> {
    const created = await this.crearGrupo(group);
    if (!created.success) return { grupo: null, resultados: [], error: reasonOf(created.error, NOT_CREATED) };
    const variants = members.map(({ productId, variantName }, variantPosition) => ({
      id: productId,
      variantName,
      variantPosition,
    }));
    return { grupo: created.data, resultados: await this.renombrarVariantes(created.data, variants, { ligar: true }) };
  },

  /** A variant without changes is left out of the answer. */
  async actualizarVariantes(variants: readonly { id: string; data: ProductChanges }[]): Promise<ResultadoDeVariante[]> {
    const outcomes: ResultadoDeVariante[] = [];
    for (const { id, data } of variants) {
      if (Object.keys(data).length === 0) continue;
      const { variantPosition: position } = data;
      const answer = await productsLocalService.update(
        id,
        typeof position === 'number' ? { ...data, variantPosition: acotarPosicion(position) } : data,
      );
      outcomes.push(outcomeOf(data.variantName ?? '', answer, NOT_UPDATED, id));
    }
    return outcomes;
  },

  /** It keeps its full name and is sold on its own from then on. */
  quitarDeVariantes: (productId: string) =>
    productsLocalService.update(productId, { variantGroupId: null, variantName: null, variantPosition: null }),
};
