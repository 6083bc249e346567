/** What is sent for a row of a product file, and what became of it. */
import {
  type FilaContestada,
  type FilaParaElServidor,
  textoDeDuplicadoReciente,
} from '@/common/rules/stock/product-import';
import { normalizarIdentidad } from '@/common/text/identity';
import type { EnvelopeError } from '@main/bridge/envelope';
import type { EstadoDeImagen, FilaDeProducto, ResultadoDeFilaDeProducto } from '../checks/product-rows';

/**
 * Needs a row whose cells could be interpreted, and throws for any other. `importar` passes on
 * only the rows that `seImporta` accepts.
 */
export function filaParaElServidor({ fila, interpretada }: FilaDeProducto): FilaParaElServidor {
  if (!interpretada) throw new Error(`La fila ${fila} no está lista para importarse`);
  const { variante, impuesto } = interpretada;
  // The variant's fields are left out altogether when there is none, and `variantOptionName` also
  // when the variant has no type. Product 'Té' with variant 'Verde' of type 'Sabor' gives all
  // three.
  return {
    rowNumber: fila,
    name: interpretada.nombre,
    sku: interpretada.sku,
    skuGenerado: interpretada.skuGenerado,
    barcode: interpretada.codigo,
    categoryName: interpretada.categoria,
    supplierName: interpretada.proveedor,
    unitId: interpretada.unidadId,
    salePrice: interpretada.precio,
    basePrice: interpretada.precioSinImpuesto,
    cost: interpretada.costo,
    taxMode: impuesto.taxMode,
    taxRate: impuesto.taxRate,
    taxable: impuesto.taxable,
    isDiscountable: interpretada.descontable,
    currentStock: interpretada.stock,
    minimumStock: interpretada.stockMinimo,
    expirationDate: interpretada.caducidad,
    consumptionDays: interpretada.diasConsumo,
    description: interpretada.descripcion,
    ...(variante && { variantGroupName: variante.producto, variantName: variante.nombre }),
    ...(variante?.tipo && { variantOptionName: variante.tipo }),
  };
}

/**
 * Merged over the row, so a key that is present overwrites even with undefined: a retry that
 * succeeds clears the old `detalle`. A key that is absent keeps its value: a refusal after a lost
 * answer leaves `quizaImportada` true.
 */
export type Desenlace = Pick<FilaDeProducto, 'resultado' | 'detalle' | 'quizaImportada' | 'productId' | 'skuFinal'>;

/** Whether the row is a new product only as long as nobody has brought its name since the review. */
export const puedeDuplicarse = (fila: FilaDeProducto): boolean =>
  fila.skuGenerado && !fila.incluirDuplicado && !fila.quizaImportada;

/**
 * Rows and catalogue names go through the same normalization, or differences in capitals and
 * spaces would hide a duplicate.
 */
const claveDe = ({ interpretada }: FilaDeProducto) => normalizarIdentidad(interpretada?.nombre);

/**
 * What becomes of those rows whose name another import has brought meanwhile. The products of this import arrive in the
 * catalogue too, and keep out none of its rows.
 */
export function duplicadosRecientes(
  rows: readonly FilaDeProducto[],
  filas: readonly FilaDeProducto[],
  nombresDelCatalogo: readonly string[],
): Map<string, Desenlace & Pick<FilaDeProducto, 'estado'>> {
  // Taken from all rows of the file and not just the batch: if 'Producto 1' was imported in the
  // first batch, a 'producto 1' in the second is not held against another import. Rows that may
  // have been created count too, since the name in the catalogue could be theirs.
  const own = new Set(filas.filter((fila) => fila.resultado === 'importada' || fila.quizaImportada).map(claveDe));
  const known = new Set(nombresDelCatalogo.map((nombre) => normalizarIdentidad(nombre)));
  const found = rows.filter((fila) => known.has(claveDe(fila)) && !own.has(claveDe(fila)));
  // The `estado` is changed along with the outcome, so that the row no longer reads as valid.
  return new Map(
    found.map(({ id, interpretada }) => [
      id,
      {
        estado: 'posible-duplicado',
        resultado: 'descartada',
        detalle: textoDeDuplicadoReciente(interpretada!.nombre),
      },
    ]),
  );
}

/** A row that the review keeps out of the import. */
export function resultadoDeFilaNoImportable({ estado, problemas }: FilaDeProducto): Desenlace {
  // The SKU or barcode is already in the catalogue, so the row is passed over as known and not as
  // faulty.
  if (estado === 'ya-existe') {
    const known = problemas.find(({ codigo }) => codigo === 'sku-existe' || codigo === 'codigo-existe');
    return { resultado: 'omitida', detalle: known?.mensaje };
  }
  if (estado === 'posible-duplicado') {
    const name = problemas.find(({ codigo }) => codigo === 'nombre-existe');
    const reason = name?.mensaje ?? 'ya existe un producto con ese nombre';
    return { resultado: 'descartada', detalle: `Posible duplicado: ${reason}` };
  }
  // Every other state ends here. Only problems of level 'error' are named, joined by '; ', so mere
  // warnings don't appear as the reason.
  const errors = problemas.filter(({ nivel }) => nivel === 'error').map(({ mensaje }) => mensaje);
  return { resultado: 'descartada', detalle: `Tenía errores: ${errors.join('; ')}` };
}

/**
 * `quizaImportada` also exempts the row from the check for recent duplicates. Without it, a retry
 * could discard the row because its own product has arrived by sync meanwhile.
 */
const SIN_CONFIRMAR: Desenlace = {
  resultado: 'sin-confirmar',
  quizaImportada: true,
  detalle: 'No llegó la respuesta del servidor: pudo haberse importado. Reintentar no la duplica.',
};

/**
 * The type asks for an entry for each outcome. `resultadoDelServidor` still looks the outcome up
 * at run time, and an unknown one counts as unconfirmed.
 */
const RESULTADOS: Record<FilaContestada['outcome'], ResultadoDeFilaDeProducto> = {
  imported: 'importada',
  skipped: 'omitida',
  failed: 'fallida',
};

/** A row that the answer doesn't name may have been created all the same. */
export const resultadoDelServidor = (answer: FilaContestada | undefined): Desenlace =>
  answer && answer.outcome in RESULTADOS
    ? {
        resultado: RESULTADOS[answer.outcome],
        detalle: answer.error,
        quizaImportada: false,
        productId: answer.productId,
        skuFinal: answer.sku,
      }
    : SIN_CONFIRMAR;

/** With any other status, or none, the server may have carried out the batch. */
const ESTADOS_QUE_RECHAZAN: readonly (number | undefined)[] = [400, 401, 403, 404, 413, 422];

/**
 * A missing status is not in the list either, so a network error leaves the rows unconfirmed. A
 * 422 with the message 'Lote inválido' fails them with that text, and an empty message gets the
 * general one.
 */
export const resultadoDeLoteFallido = ({ status, message }: EnvelopeError): Desenlace =>
  ESTADOS_QUE_RECHAZAN.includes(status)
    ? { resultado: 'fallida', detalle: message || 'El servidor rechazó el lote' }
    : SIN_CONFIRMAR;

/**
 * What `esperaImagen` narrows a row to: after filtering with it, the product's id and the picture
 * are known to be there.
 */
export type FilaConImagen = FilaDeProducto & { productId: string; interpretada: { imagen: string } };

/** Its product exists, and its picture can be put on it. */
export const esperaImagen = (fila: FilaDeProducto): fila is FilaConImagen =>
  fila.resultado === 'importada' && Boolean(fila.productId && fila.interpretada?.imagen) && fila.imagen !== 'subida';

/**
 * Pictures in the states 'pendiente' and 'sin-permiso' are not offered for a retry. The rows
 * chosen here still pass through `esperaImagen` before anything is fetched.
 */
export const imagenReintentable = ({ resultado, imagen }: FilaDeProducto): boolean =>
  resultado === 'importada' && (imagen === 'fallida' || imagen === 'sin-descargar');

export interface ResumenDeImportacion extends ProductosCreados {
  importadas: number;
  omitidas: number;
  descartadas: number;
  fallidas: number;
  sinConfirmar: number;
  /**
   * `fallidas` includes pictures that couldn't be downloaded, and `pendientes` those that lacked
   * the permission.
   */
  imagenes: { subidas: number; fallidas: number; pendientes: number };
}

/** What the server created or left out beside the products. */
export interface ProductosCreados {
  /**
   * The three lists and the count below grow with each batch that is answered, retries included. A
   * refused or lost batch adds nothing, and reading another file starts them afresh.
   */
  categoriasCreadas: readonly string[];
  proveedoresCreados: readonly string[];
  productosConVariantesCreados: readonly string[];
  costosIgnorados: number;
}

/**
 * Counted from the rows at each call, and so over all runs of the file, while `progreso` covers
 * only the latest. If 20 of 170 rows are imported first and a retry brings 149 more, this says 169
 * and the progress 149.
 */
export function resumenDeImportacion({
  filas,
  categoriasCreadas,
  proveedoresCreados,
  productosConVariantesCreados,
  costosIgnorados,
}: ProductosCreados & { filas: readonly FilaDeProducto[] }): ResumenDeImportacion {
  const rowsWith = (resultado: ResultadoDeFilaDeProducto) =>
    filas.filter((fila) => fila.resultado === resultado).length;
  // Rows without a picture state are in none of the three numbers.
  const imagesIn = (...states: EstadoDeImagen[]) =>
    filas.filter(({ imagen }) => imagen && states.includes(imagen)).length;
  return {
    importadas: rowsWith('importada'),
    omitidas: rowsWith('omitida'),
    descartadas: rowsWith('descartada'),
    fallidas: rowsWith('fallida'),
    sinConfirmar: rowsWith('sin-confirmar'),
    categoriasCreadas,
    proveedoresCreados,
    productosConVariantesCreados,
    costosIgnorados,
    imagenes: {
      subidas: imagesIn('subida'),
      fallidas: imagesIn('fallida', 'sin-descargar'),
      pendientes: imagesIn('pendiente', 'sin-permiso'),
    },
  };
}
