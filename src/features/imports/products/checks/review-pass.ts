/** The review of a whole product file, repeated after every change of a row or of the catalogue. */
import { leerEntero, leerSiNo, leerTasa } from '@/common/spreadsheets/cell-values';
import { compareSpanish } from '@/common/text/collation';
import { normalizarIdentidad } from '@/common/text/identity';
import type { ClaveDeColumna } from '../template/column-keys';
import { COLUMNAS_DE_PRODUCTO } from '../template/product-columns';
import { type ContextoDeCatalogo, indexarCatalogo, type IndicesDeCatalogo } from './catalogue';
import { conSkuGenerado, leerCeldas } from './cells';
import type { DatosDeFila, EstadoDeFila, FilaDeProducto, ProblemaDeFila, ProductoInterpretado } from './product-rows';
import { countBy, indiceDeVariantes, revisarFila } from './row-check';

type FilaImportable = FilaDeProducto & { interpretada: ProductoInterpretado };

/**
 * A possible duplicate and a row that exists already can carry an interpreted product too, when
 * their problems are mere warnings, so the state has to be tested as well as `interpretada`. A row
 * fresh from the file is "valida" with null and fails the first test.
 */
export const seImporta = (fila: FilaDeProducto): fila is FilaImportable =>
  fila.interpretada !== null && (fila.estado === 'valida' || fila.estado === 'advertencia');

/** The next review judges the row anew. */
export function aplicarEdicion(fila: FilaDeProducto, datos: DatosDeFila): FilaDeProducto {
  // The SKU stays a generated one while its trimmed text is unchanged; any other text makes it the
  // user's own. A column leaves `numericas` once its cell changes, because text typed here has not
  // lost zeros in the sheet. The result is a new object, so the caches keyed by row hold nothing
  // for it and the next review judges it in full.
  return {
    ...fila,
    datos,
    skuGenerado: fila.skuGenerado && datos.sku.trim() === fila.datos.sku.trim(),
    numericas: fila.numericas.filter((clave) => datos[clave] === fila.datos[clave]),
  };
}

export interface EstadisticasDeRevision {
  total: number;
  validas: number;
  advertencias: number;
  errores: number;
  yaExisten: number;
  posiblesDuplicados: number;
  aImportar: number;
  categoriasNuevas: string[];
  proveedoresNuevos: string[];
  /**
   * Like the new categories and suppliers, counted over the rows that will be imported, not over
   * all of them.
   */
  conImagen: number;
}

/** Each name once, in the first spelling of the file. */
function distinctNames(names: readonly string[]): string[] {
  // A Map keeps the last value set for a key, so the names go in backwards to let the first
  // spelling of the file win.
  const bySpelling = new Map(names.toReversed().map((name) => [normalizarIdentidad(name), name]));
  return [...bySpelling.values()].toSorted(compareSpanish);
}

export function estadisticasDeRevision(filas: readonly FilaDeProducto[]): EstadisticasDeRevision {
  const countOf = (estado: EstadoDeFila) => filas.filter((fila) => fila.estado === estado).length;
  const products = filas.filter(seImporta).map((fila) => fila.interpretada);
  return {
    total: filas.length,
    validas: countOf('valida'),
    advertencias: countOf('advertencia'),
    errores: countOf('error'),
    yaExisten: countOf('ya-existe'),
    posiblesDuplicados: countOf('posible-duplicado'),
    aImportar: products.length,
    categoriasNuevas: distinctNames(products.filter((one) => one.categoriaNueva).map((one) => one.categoria)),
    proveedoresNuevos: distinctNames(products.filter((one) => one.proveedorNuevo).map((one) => one.proveedor ?? '')),
    conImagen: products.filter((one) => one.imagen !== null).length,
  };
}

/** The number of "PROD-0012"; 0 for any other SKU. */
const prodNumberOf = (sku: string) => Number(/^PROD-(\d{1,12})$/i.exec(sku.trim())?.[1] ?? 0);

/**
 * Rows without a SKU get the next free number, above every one in sight, and keep it from review to review unless
 * somebody else takes it.
 */
function asignarSkusGenerados(filas: readonly FilaDeProducto[], skusDelCatalogo: Iterable<string>): FilaDeProducto[] {
  // Upper case on both sides makes "prod-0012" and "PROD-0012" the same SKU.
  const keys = filas.map((fila) => fila.datos.sku.trim().toUpperCase());
  const isOwn = (at: number) => !filas[at]!.skuGenerado && keys[at] !== '';
  // SKUs of the catalogue and those written by people are taken before any generated one is looked
  // at, so a generated SKU gives way even to a row further down.
  const taken = new Set([
    ...Array.from(skusDelCatalogo, (sku) => sku.toUpperCase()),
    ...keys.filter((_, at) => isOwn(at)),
  ]);
  let highest = 0;
  // With "PROD-0012" and "AGUA-1L" taken, `highest` is 12.
  for (const sku of taken) highest = Math.max(highest, prodNumberOf(sku));

  // This pass has side effects: it adds each kept generated SKU to `taken` and raises `highest`.
  // It must finish before new numbers are given out, or a new number could equal one that a later
  // row keeps.
  const isKept = filas.map((fila, at) => {
    const sku = keys[at]!;
    // Leaves with true for a person's own SKU, and with false for an empty one or a generated one
    // that somebody else has. Of two rows with the same generated SKU, the first keeps it.
    if (!fila.skuGenerado || sku === '' || taken.has(sku)) return isOwn(at);
    taken.add(sku);
    highest = Math.max(highest, prodNumberOf(sku));
    return true;
  });
  return filas.map((fila, at) => {
    // The same object goes back, so its cached judgement still applies.
    if (isKept[at]) return fila;
    highest += 1;
    // After 12 comes "PROD-0013". From 10000 on the number simply gets longer, as padding never
    // cuts.
    const sku = `PROD-${String(highest).padStart(4, '0')}`;
    return { ...fila, datos: conSkuGenerado(fila.datos, sku), skuGenerado: true };
  });
}

/** What all variants of a product share. */
const CAMPOS_COMUNES_DE_PRODUCTO = [
  'categoria',
  'unidad',
  'proveedor',
  'iva',
  'diasConsumo',
  'descuentos',
  'descripcion',
] as const satisfies ClaveDeColumna[];

/** A cell by its meaning, so that "16%" and "0.16" are the same; undefined when it has none. */
function meaningOf(
  campo: (typeof CAMPOS_COMUNES_DE_PRODUCTO)[number],
  celda: string,
  catalogo: IndicesDeCatalogo,
): string | number | boolean | undefined {
  switch (campo) {
    case 'unidad':
      // An empty cell stands for the default unit, so leaving it blank and writing that unit out
      // are no difference.
      return (celda === '' ? catalogo.unidadPorOmision : catalogo.unidades.get(normalizarIdentidad(celda)))?.id;
    case 'iva': {
      const rate = leerTasa(celda);
      if (!rate.ok) return undefined;
      // An own rate is compared as a number and the other mode by its name, so the two can't be
      // equal.
      return rate.valor.modo === 'propia' ? rate.valor.porcentaje : rate.valor.modo;
    }
    case 'descuentos': {
      const answer = leerSiNo(celda, true);
      return answer.ok ? answer.valor : undefined;
    }
    case 'diasConsumo': {
      const days = leerEntero(celda);
      return days.ok ? days.valor : undefined;
    }
    default:
      // Names and free text have no other meaning; the caller compares their normalised spelling
      // instead.
      return undefined;
  }
}

function mismoDatoDeProducto(
  campo: (typeof CAMPOS_COMUNES_DE_PRODUCTO)[number],
  una: string,
  otra: string,
  catalogo: IndicesDeCatalogo,
): boolean {
  if (una === otra) return true;
  const [first, second] = [meaningOf(campo, una, catalogo), meaningOf(campo, otra, catalogo)];
  // If either cell has no meaning, both are compared as text, so an unknown value still equals
  // itself in another spelling.
  return first !== undefined && second !== undefined
    ? first === second
    : normalizarIdentidad(una) === normalizarIdentidad(otra);
}

const encabezadoDe = new Map(COLUMNAS_DE_PRODUCTO.map(({ clave, encabezado }) => [clave, encabezado]));

/** Rows that got such warnings, as they were before. */
const unmarked = new WeakMap<FilaDeProducto, FilaDeProducto>();

function marcarDiferencias(fila: FilaDeProducto, first: FilaDeProducto, catalogo: IndicesDeCatalogo): FilaDeProducto {
  const differing = CAMPOS_COMUNES_DE_PRODUCTO.filter((campo) => {
    const cell = fila.datos[campo].trim();
    // A cell left empty claims nothing and gets no warning.
    return cell !== '' && !mismoDatoDeProducto(campo, cell, first.datos[campo].trim(), catalogo);
  });
  if (differing.length === 0) return fila;
  const problems = differing.map((campo): ProblemaDeFila => ({
    campo,
    codigo: 'comun-del-producto',
    nivel: 'advertencia',
    mensaje: `«${encabezadoDe.get(campo)}» es un dato del producto: todas sus variantes llevan el valor de la fila ${first.fila} («${first.datos[campo].trim() || 'vacío'}»), la primera que se importa`,
  }));
  // Setting the state outright is right because the caller passes only rows that are "valida" or
  // "advertencia". The interpreted product keeps the row's own values.
  const marked: FilaDeProducto = { ...fila, problemas: [...fila.problemas, ...problems], estado: 'advertencia' };
  // The judgement is cached under the unmarked row, so the next review starts from that one.
  unmarked.set(marked, fila);
  return marked;
}

/** What came of a row's last comparison: from one key press to the next hardly any row has another neighbour. */
const compared = new WeakMap<
  FilaDeProducto,
  { first: FilaDeProducto; catalogo: IndicesDeCatalogo; result: FilaDeProducto }
>();

/** Warns where a variant of a new product has another category, unit or tax than the first one that is imported. */
function marcarDatosComunesDeVariantes(filas: FilaDeProducto[], catalogo: IndicesDeCatalogo): FilaDeProducto[] {
  const firstOf = new Map<string, FilaDeProducto>();
  return filas.map((fila) => {
    // A row that stays out can't set the values for the others. Variants of an existing product
    // get their own warning in `checkVariant`.
    if (!seImporta(fila) || fila.interpretada.variante === null || fila.interpretada.varianteDeProductoExistente)
      return fila;
    const { claveDeNombre } = leerCeldas(fila.datos);
    const first = firstOf.get(claveDeNombre);
    if (!first) {
      firstOf.set(claveDeNombre, fila);
      return fila;
    }
    const last = compared.get(fila);
    // Identity is enough here, since a changed row is a new object.
    if (last?.first === first && last.catalogo === catalogo) return last.result;
    const result = marcarDiferencias(fila, first, catalogo);
    compared.set(fila, { first, catalogo, result });
    return result;
  });
}

/** All rows judged anew, in the same order and with the same ids. */
export function revisarFilas(
  filas: readonly FilaDeProducto[],
  catalogo: ContextoDeCatalogo | IndicesDeCatalogo,
): FilaDeProducto[] {
  // The caches compare the indices by identity, so passing the same indexed catalogue again lets
  // unchanged rows be reused.
  const indices = 'skus' in catalogo ? catalogo : indexarCatalogo(catalogo);
  // SKUs come first because the counts and checks below read them from the cells.
  const withSkus = asignarSkusGenerados(filas, indices.skus.keys());
  const variantes = indiceDeVariantes(withSkus);
  const cells = withSkus.map(({ datos }) => leerCeldas(datos));
  const conteos = {
    sku: countBy(cells.map(({ sku }) => sku)),
    codigo: countBy(cells.map(({ codigo }) => codigo)),
    nombre: countBy(cells.map(({ claveCompleta }) => claveCompleta)),
  };
  return marcarDatosComunesDeVariantes(
    withSkus.map((fila) => revisarFila(unmarked.get(fila) ?? fila, indices, conteos, variantes)),
    indices,
  );
}
