/** Judges one row of a product file: every problem that it has, and the product that it stands for. */
import { daysBetween, type DayString, esFechaDeCalendario } from '@/common/days/calendar-days';
import type { Pesos } from '@/common/money/cents';
import { taxRateText } from '@/common/rules/sales/tax-regime';
import { PROJECTION_CONFIG_BOUNDS } from '@/common/rules/stock/projection-settings';
import { normalizarFechaDeCelda } from '@/common/spreadsheets/cell-dates';
import {
  LIMITES_DE_IMPORTACION,
  pareceNotacionCientifica,
  type ResultadoDeValor,
} from '@/common/spreadsheets/cell-values';
import { countOf } from '@/common/text/counts';
import {
  type ChosenProductTax,
  precioSinImpuesto,
  resolverImpuestoDelProducto,
  tasaEfectiva,
} from '@/features/inventory/products/public/product-tax';
import { LARGO_MAXIMO_DE_VARIANTE, nombreCompletoDeVariante } from '@/features/inventory/products/public/variant-names';
import { productCategories, products, suppliers } from '@main/powersync/tables/products.tables';
import { esGtinValido } from './barcode-cells';
import type { IndicesDeCatalogo } from './catalogue';
import { type CeldasLeidas, leerCeldas } from './cells';
import type { EstadoDeFila, FilaDeProducto, ProblemaDeFila, ProductoInterpretado } from './product-rows';

/**
 * The message in `checkVariant` spells this number out, so the two have to change together.
 */
const LARGO_MAXIMO_DE_TIPO_DE_VARIANTE = 40;
const { max: MAX_DIAS_DE_CONSUMO } = PROJECTION_CONFIG_BOUNDS.consumptionDays;

/** How many rows of the file have each value. */
export interface ConteosDelArchivo {
  /**
   * Keys are the values as `leerCeldas` gives them, and the checks look them up in the same form.
   * Empty values are not in these maps.
   */
  sku: ReadonlyMap<string, number>;
  codigo: ReadonlyMap<string, number>;
  /** By `claveCompleta`. */
  nombre: ReadonlyMap<string, number>;
}

/** The rows of products that come in variants. */
export interface IndiceDeVariantes {
  /** The first spelling of each product's name. */
  base: ReadonlyMap<string, string>;
  /** By `claveDePar`. */
  conteo: ReadonlyMap<string, number>;
}

export function countBy(keys: readonly string[]): Map<string, number> {
  const counts = new Map<string, number>();
  // Empty keys are skipped, or all the rows without a barcode would count as repeats of one
  // another. ["A", "", "A"] gives A → 2 and nothing else.
  for (const key of keys) if (key !== '') counts.set(key, (counts.get(key) ?? 0) + 1);
  return counts;
}

export function indiceDeVariantes(filas: readonly FilaDeProducto[]): IndiceDeVariantes {
  // A row needs both a name and a variant to count here; a plain product adds nothing to either
  // map.
  const cells = filas.map((fila) => leerCeldas(fila.datos)).filter(({ nombre, variante }) => nombre && variante);
  const base = new Map<string, string>();
  for (const { claveDeNombre, nombre } of cells) if (!base.has(claveDeNombre)) base.set(claveDeNombre, nombre);
  return { base, conteo: countBy(cells.map(({ claveDePar }) => claveDePar)) };
}

/** As the catalogue writes it, or else the first row. */
const productoDe = (
  { claveDeNombre, nombre }: CeldasLeidas,
  catalogo: IndicesDeCatalogo,
  variantes: IndiceDeVariantes,
): string => catalogo.productosConVariantes.get(claveDeNombre)?.nombre ?? variantes.base.get(claveDeNombre) ?? nombre;

/**
 * A variant is shown with its product's name in the spelling that `productoDe` settles on, so all
 * rows of a product read alike even if the file writes it differently. Without a variant it is the
 * name of the cell, which may be empty.
 */
function nombreParaMostrar(fila: FilaDeProducto, catalogo: IndicesDeCatalogo, variantes: IndiceDeVariantes): string {
  const cells = leerCeldas(fila.datos);
  return cells.nombre && cells.variante
    ? nombreCompletoDeVariante(productoDe(cells, catalogo, variantes), cells.variante)
    : cells.nombre;
}

/**
 * The level is not an argument: `error` and `warning` in a review are two such functions, each
 * with its level fixed.
 */
type Report = (campo: ProblemaDeFila['campo'], codigo: string, mensaje: string) => void;

/**
 * What every check gets. The checks don't return their problems but push them through `error` and
 * `warning` into one list, so the order in which they are called is the order of the problems.
 */
interface Review {
  fila: FilaDeProducto;
  cells: CeldasLeidas;
  catalogo: IndicesDeCatalogo;
  conteos: ConteosDelArchivo;
  variantes: IndiceDeVariantes;
  error: Report;
  warning: Report;
}

/** What the server can store. */
const LONGEST = {
  name: products.columns.name.maxLength,
  sku: products.columns.sku.maxLength,
  category: productCategories.columns.name.maxLength,
  supplier: suppliers.columns.name.maxLength,
};

/**
 * At most one problem comes out of this chain. It measures the name alone; the length with the
 * variant is a matter for `checkVariant`.
 */
function checkName({ cells: { nombre }, error }: Review) {
  if (nombre === '') error('nombre', 'requerido', 'Falta el nombre');
  else if (nombre.length < 2) error('nombre', 'formato', 'El nombre debe tener al menos 2 caracteres');
  else if (nombre.length > LONGEST.name) error('nombre', 'rango', `El nombre pasa de ${LONGEST.name} caracteres`);
}

/**
 * Gives null for a plain product, and also when the variant can't be used. `revisarFila` takes
 * null as "not a variant" in the checks that follow. An error in the type alone doesn't lead to
 * null, but keeps the row out all the same.
 */
function checkVariant(review: Review, fullName: string): ProductoInterpretado['variante'] {
  const { fila, cells, catalogo, variantes, error, warning } = review;
  const { nombre, variante, claveDeNombre } = cells;
  if (variante === '') {
    // `base` knows a name as soon as one row of the file gives it a variant, so a plain row beside
    // its own variants is an error: with "Jugo" + "Mango" in one row, a bare "Jugo" in another
    // lacks its variant.
    const siblings = nombre && variantes.base.get(claveDeNombre);
    if (siblings)
      error(
        'variante',
        'variante-faltante',
        `Otras filas de «${siblings}» tienen variante: ponle la suya a esta (Mango, 1.5 L…)`,
      );
    return null;
  }
  const tipo = fila.datos.tipoVariante.trim();
  if (tipo.length > LARGO_MAXIMO_DE_TIPO_DE_VARIANTE)
    error('tipoVariante', 'rango', 'El tipo de variante pasa de 40 caracteres');
  // `checkName` has already reported the missing name, and without it there is no product to
  // compare with.
  if (nombre === '') return null;

  const producto = productoDe(cells, catalogo, variantes);
  // One error at most: a variant that is too long by itself isn't reported again for the full
  // name, and a repeated pair is looked for only when the lengths fit.
  if (variante.length > LARGO_MAXIMO_DE_VARIANTE) error('variante', 'rango', 'La variante pasa de 60 caracteres');
  else if (fullName.length > LONGEST.name)
    error('variante', 'rango', `El nombre con la variante pasa de ${LONGEST.name} caracteres`);
  else if ((variantes.conteo.get(cells.claveDePar) ?? 0) > 1)
    error('variante', 'variante-repetida-archivo', `«${variante}» se repite en las filas de «${producto}»`);
  else {
    // The other way round from a new product: the catalogue, not the first row of the file,
    // decides the shared data, so this is said once for the row as a whole.
    if (catalogo.productosConVariantes.has(claveDeNombre))
      warning(
        'fila',
        'comun-del-producto',
        `«${producto}» ya existe: «Categoría», «Unidad», «Proveedor», «IVA», «Días para consumirlo», «Participa en descuentos» y «Descripción» se toman de sus variantes`,
      );
    return { producto, nombre: variante, tipo: tipo || null };
  }
  return null;
}

function checkSku({ fila, cells: { sku }, error, warning }: Review) {
  // The review made this SKU itself, and the user can't be asked to correct it.
  if (fila.skuGenerado) return;
  // The chain runs from errors to the one warning, so a SKU gets a single problem. Scientific
  // notation is tested with a point for the comma, so that "7,5E+12" is recognised like "7.5E+12".
  // The warning about zeros needs a cell that held a number and a SKU of digits alone.
  if (sku.length < LIMITES_DE_IMPORTACION.skuMin) error('sku', 'formato', 'El SKU debe tener al menos 3 caracteres');
  else if (sku.length > LONGEST.sku) error('sku', 'rango', `El SKU pasa de ${LONGEST.sku} caracteres`);
  else if (pareceNotacionCientifica(sku.replace(',', '.')))
    error(
      'sku',
      'notacion-cientifica',
      'Excel guardó el SKU en notación científica y perdió dígitos: formatea la columna como Texto y vuelve a escribirlo',
    );
  else if (fila.numericas.includes('sku') && /^\d+$/.test(sku))
    warning('sku', 'ceros-perdidos', `Excel guardó el SKU como número: si empezaba con 0, se perdió (quedó ${sku})`);
}

/** "7.50123E+12" with its cell formatted as a number afterwards. */
const ROUNDED_CODE = /^\d{6,8}0{6}$/;

function checkBarcode({ fila, cells: { codigo, etiquetaDudosa, variosCodigos }, error, warning }: Review) {
  // The barcode is optional.
  if (codigo === '') return;
  // This stands apart from the chain below, so a code with a label can get this warning and one
  // further problem. With several codes in the cell, the error below says enough.
  if (etiquetaDudosa && !variosCodigos)
    warning(
      'codigo',
      'formato',
      'El código trae texto además de los dígitos («EAN …»): escribe sólo el número que lee el escáner',
    );
  // The order matters: errors come first, and a numeric code of 7, 11 or 12 digits is taken for
  // one with lost zeros before rounding is considered. "7.50123E+12" formatted as a number reads
  // 7501230000000: 13 digits, ending in six zeros. As an EAN-13 it would need the check digit 4,
  // so it is reported as rounded. A code that ends in zeros but has a valid check digit passes.
  if (variosCodigos)
    error(
      'codigo',
      'codigos-en-una-celda',
      'La celda trae varios códigos o un sabor con su código: pon cada sabor en su propia fila, con su nombre en la columna «Variante»',
    );
  else if (pareceNotacionCientifica(codigo.replace(',', '.')))
    error(
      'codigo',
      'notacion-cientifica',
      'Excel guardó el código en notación científica y perdió dígitos: formatea la columna como Texto y vuelve a escribirlo',
    );
  else if (codigo.length > LIMITES_DE_IMPORTACION.codigo)
    error('codigo', 'rango', 'El código de barras pasa de 50 caracteres');
  // The lengths of EAN-8, UPC-A and EAN-13 without their first digit, and UPC-A itself.
  else if (fila.numericas.includes('codigo') && /^(\d{7}|\d{11,12})$/.test(codigo))
    warning(
      'codigo',
      'ceros-perdidos',
      `Excel guardó el código como número: si empezaba con 0, se perdió (quedó ${codigo})`,
    );
  else if (ROUNDED_CODE.test(codigo) && !esGtinValido(codigo))
    warning(
      'codigo',
      'notacion-cientifica',
      `Parece que Excel redondeó el código y ningún escáner lo encontrará (quedó ${codigo}): vuelve a escribirlo, o déjalo vacío y regístralo después`,
    );
}

function checkCategory({ fila, cells, catalogo, error, warning }: Review) {
  const typed = fila.datos.categoria.trim();
  // A category that the catalogue lacks is no problem: it is marked as new. A deactivated one is
  // still used, with a warning.
  const known = catalogo.categorias.get(cells.claveDeCategoria);
  if (typed === '') error('categoria', 'requerido', 'Falta la categoría');
  else if (typed.length > LONGEST.category)
    error('categoria', 'rango', `La categoría pasa de ${LONGEST.category} caracteres`);
  else if (known && !known.activa)
    warning('categoria', 'categoria-inactiva', `La categoría «${known.nombre}» está desactivada`);
  // The catalogue's spelling wins over the typed one. For an empty or overlong category the result
  // is of no use, but the error keeps it from reaching an interpreted product.
  return { categoria: known?.nombre ?? typed, categoriaNueva: !known };
}

/**
 * Null goes together with a reported error in each case. `checkCost` then skips its comparison,
 * and `revisarFila` builds no product.
 */
function checkPrice({ cells: { precio }, error, warning }: Review): Pesos | null {
  if (!precio.ok && precio.error === 'vacío') error('precio', 'requerido', 'Falta el precio de venta');
  else if (!precio.ok) error('precio', 'formato', `El precio ${precio.error}`);
  else if (precio.valor <= 0) error('precio', 'rango', 'El precio debe ser mayor a 0');
  else {
    // The value was readable but had to be adjusted; the adjusted price is the one that counts.
    if (precio.aviso) warning('precio', 'redondeo', `El precio ${precio.aviso}`);
    return precio.valor;
  }
  return null;
}

/**
 * An empty cost is allowed and comes as a null value, unlike an empty price, which is an error.
 */
function checkCost({ cells: { costo }, error, warning }: Review, price: Pesos | null) {
  if (!costo.ok) error('costo', 'formato', `El costo ${costo.error}`);
  else if (costo.valor !== null && costo.valor < 0) error('costo', 'rango', 'El costo no puede ser negativo');
  else {
    if (costo.aviso) warning('costo', 'redondeo', `El costo ${costo.aviso}`);
    // Both have to be known; with an unreadable price there is nothing to compare. Selling below
    // cost is allowed, hence a warning. At a price equal to the cost nothing is said.
    if (costo.valor !== null && price !== null && costo.valor > price)
      warning('costo', 'costo-mayor', 'El costo es mayor que el precio de venta');
  }
}

/**
 * Rates that pass without a warning. The message below lists them in words too.
 */
const TASAS_COMUNES = [0, 8, 16];

function checkTax({ cells: { iva }, catalogo, error, warning }: Review): {
  impuesto: ChosenProductTax;
  etiquetaDeImpuesto: string;
} {
  // Used for a cell that follows the branch and, because the function must return something, for
  // an unreadable one, whose error keeps the row out.
  const ofBranch = {
    impuesto: resolverImpuestoDelProducto('INHERIT', 'zero', null),
    etiquetaDeImpuesto: `${taxRateText(catalogo.tasaSucursal)} · sucursal`,
  };
  if (!iva.ok) error('iva', 'formato', `IVA: ${iva.error}`);
  // Past this line the cell holds a rate of its own, which is what lets `porcentaje` be read.
  if (!iva.ok || iva.valor.modo === 'sucursal') return ofBranch;

  const { porcentaje } = iva.valor;
  if (iva.aviso) warning('iva', 'redondeo', `IVA: ${iva.aviso}`);
  // An unusual rate such as 10 is accepted as it is; the user is merely told.
  if (!TASAS_COMUNES.includes(porcentaje))
    warning('iva', 'tasa-poco-comun', `Una tasa de ${porcentaje} % no es común en México (0 %, 8 % o 16 %)`);
  // Together with the test for 0 below, 0 becomes "zero", 8 "border" and everything else "other":
  // 16 gives "CUSTOM", "other", 16.
  const kind = porcentaje === 8 ? 'border' : 'other';
  return {
    impuesto: resolverImpuestoDelProducto('CUSTOM', porcentaje === 0 ? 'zero' : kind, porcentaje),
    etiquetaDeImpuesto: `${porcentaje} %`,
  };
}

function checkUnit({ fila, cells, catalogo, error }: Review) {
  const typed = fila.datos.unidad.trim();
  // Blank means the default unit. If the catalogue has none, the unit stays null without an error,
  // since the error below is for a typed unit that isn't found.
  const unit = typed === '' ? catalogo.unidadPorOmision : catalogo.unidades.get(cells.claveDeUnidad);
  if (typed !== '' && !unit)
    error('unidad', 'unidad-desconocida', `No existe la unidad «${typed}». Usa una de la hoja «Unidades»`);
  // Units are never created by the import, so there is no flag for a new one as with categories
  // and suppliers.
  return { unidadId: unit?.id ?? null, unidadEtiqueta: unit?.abreviatura ?? null };
}

function checkSupplier({ fila, cells, catalogo, error }: Review) {
  const typed = fila.datos.proveedor.trim();
  // The supplier is optional, so an empty cell must leave before the lookup, or it would pass for
  // a new supplier without a name.
  if (typed === '') return { proveedor: null, proveedorNuevo: false };
  if (typed.length > LONGEST.supplier)
    error('proveedor', 'rango', `El proveedor pasa de ${LONGEST.supplier} caracteres`);
  const known = catalogo.proveedores.get(cells.claveDeProveedor);
  // As with the category, the known spelling wins and an unknown name is marked as new.
  return { proveedor: known?.nombre ?? typed, proveedorNuevo: !known };
}

/** Null for a cell that can't be read. */
const valueOf = <T>(result: ResultadoDeValor<T>): T | null => (result.ok ? result.valor : null);

function checkExpiry({ fila, cells: { stock }, catalogo, error, warning }: Review): DayString | null {
  const typed = fila.datos.caducidad.trim();
  if (typed === '') return null;
  // Normalised first, so that the test below judges the day and not the way in which the cell
  // wrote it.
  const day = normalizarFechaDeCelda(typed);
  if (!esFechaDeCalendario(day)) error('caducidad', 'formato', 'La caducidad va como AAAA-MM-DD (ej. 2027-03-31)');
  else if (valueOf(stock) === 0) error('caducidad', 'formato', 'La caducidad sólo aplica si hay stock inicial');
  else {
    // Days are text in the form AAAA-MM-DD, whose alphabetical order is that of the calendar. A
    // past day is returned nonetheless, and the row can be imported.
    if (day < catalogo.hoy) warning('caducidad', 'caducidad-pasada', 'Ese lote ya caducó');
    return day;
  }
  return null;
}

/**
 * Needs the day from `checkExpiry`, so it has to run after it. The limits of the cell are checked
 * even when the row has no expiry.
 */
function checkConsumption({ cells: { diasConsumo }, catalogo, error, warning }: Review, expiry: DayString | null) {
  if (!diasConsumo.ok) return error('diasConsumo', 'formato', `Días para consumirlo: ${diasConsumo.error}`);
  const days = diasConsumo.valor;
  if (days !== null && days > MAX_DIAS_DE_CONSUMO)
    return error('diasConsumo', 'rango', `Días para consumirlo: máximo ${MAX_DIAS_DE_CONSUMO}`);
  // A lot that has expired already has its own warning, and a count of the days left would make no
  // sense.
  if (expiry === null || expiry < catalogo.hoy) return;

  const left = daysBetween(catalogo.hoy, expiry);
  // The row's own days go before the general margin of the catalogue. With 30 days left, 30 days
  // of consumption pass and 45 give a warning.
  if (left >= (days ?? catalogo.margenDeCaducidad)) return;
  const expires = `El lote inicial caduca en ${countOf(left, 'día', 'días')}`;
  // The warning goes to the cell that the user can change: the expiry where the general margin
  // applied, the days where the row has its own.
  if (days === null)
    warning(
      'caducidad',
      'fuera-de-plazo',
      `${expires}, dentro del margen general de ${catalogo.margenDeCaducidad}: ya llega fuera de plazo de venta`,
    );
  else warning('diasConsumo', 'fuera-de-plazo', `${expires} y se consume en ${days}: ya llega fuera de plazo de venta`);
}

function checkDescriptionAndPicture({ fila, cells: { imagen }, error, warning }: Review) {
  // The length is that of the trimmed text, which is also what the interpreted product carries.
  if (fila.datos.descripcion.trim().length > LIMITES_DE_IMPORTACION.descripcion)
    error('descripcion', 'rango', 'La descripción pasa de 5000 caracteres');
  if (!imagen.ok) error('imagen', 'imagen', `Imagen: ${imagen.error}`);
  else if (imagen.aviso) warning('imagen', 'imagen', `Imagen: ${imagen.aviso}`);
}

function checkRepeats({ cells, conteos, error, warning }: Review) {
  const { sku, codigo, variante, claveCompleta } = cells;
  // A count of 1 is the row itself. All rows of a repeated group are reported, the first included.
  const isRepeated = (counts: ReadonlyMap<string, number>, key: string) => (counts.get(key) ?? 0) > 1;
  if (isRepeated(conteos.sku, sku)) error('sku', 'sku-repetido-archivo', `El SKU ${sku} se repite en el archivo`);
  if (isRepeated(conteos.codigo, codigo))
    error('codigo', 'codigo-repetido-archivo', `El código ${codigo} se repite en el archivo`);
  // Plain products may share a name, so this is a warning. A repeated variant is left out because
  // `checkVariant` has already made it an error.
  if (variante === '' && isRepeated(conteos.nombre, claveCompleta))
    warning('nombre', 'nombre-repetido-archivo', 'Hay otra fila con el mismo nombre');
}

function checkCodesOfCatalogue({ fila, cells: { sku, codigo }, catalogo, warning }: Review) {
  // A generated SKU was chosen apart from those of the catalogue, so there is nothing to look up.
  const ofSku = fila.skuGenerado ? undefined : catalogo.skus.get(sku);
  const ofCode = catalogo.codigos.get(codigo);
  // Reported as warnings, but their codes are in `CODIGOS_YA_EXISTE`, and `stateOf` gives such a
  // row a state that keeps it out of the import.
  if (ofSku !== undefined) warning('sku', 'sku-existe', `Ya existe «${ofSku}» con el SKU ${sku}: esta fila se omitirá`);
  if (ofCode !== undefined)
    warning('codigo', 'codigo-existe', `Ya existe «${ofCode}» con el código ${codigo}: esta fila se omitirá`);
}

/** Whether the row may be a product that exists already. */
function checkNameOfCatalogue({ fila, cells, catalogo, warning }: Review, isVariant: boolean): boolean {
  // Two ways to find the same product: by the complete name, and for a variant also inside its
  // product, where product and variant are matched separately.
  const product = catalogo.productosConVariantes.get(cells.claveDeNombre);
  const variant = isVariant && product?.variantes.get(cells.claveDeVariante);
  const existing =
    catalogo.nombres.get(cells.claveCompleta) ??
    (variant && { nombre: nombreCompletoDeVariante(product!.nombre, variant.nombre), sku: variant.sku });
  if (!existing) return false;
  const name = `«${existing.nombre}» (SKU ${existing.sku})`;
  const report = (message: string) => warning('nombre', 'nombre-existe', message);
  // A SKU written by a person tells the two products apart, so the name is just mentioned. With a
  // generated SKU, the user has to confirm the row through `incluirDuplicado`.
  if (!fila.skuGenerado) report(`Ya hay un producto llamado ${name}`);
  else if (fila.incluirDuplicado) report(`Se importará aunque ya existe ${name}`);
  else report(`Ya existe ${name}. ¿Es otro producto? Inclúyela o quítala`);
  // True asks for that decision; `stateOf` turns it into "posible-duplicado" unless something
  // stronger applies.
  return fila.skuGenerado && !fila.incluirDuplicado;
}

/** The server skips such a row. */
const CODIGOS_YA_EXISTE = ['sku-existe', 'codigo-existe'];

function stateOf(problems: readonly ProblemaDeFila[], mayBeDuplicate: boolean): EstadoDeFila {
  // The order is the precedence. A row with a known SKU and no price is "ya-existe" rather than
  // "error", because correcting the price wouldn't get it imported.
  if (problems.some(({ codigo }) => CODIGOS_YA_EXISTE.includes(codigo))) return 'ya-existe';
  if (problems.some(({ nivel }) => nivel === 'error')) return 'error';
  // Comes after the errors, so the user is asked about a duplicate once the row could otherwise be
  // imported.
  if (mayBeDuplicate) return 'posible-duplicado';
  return problems.length > 0 ? 'advertencia' : 'valida';
}

/**
 * What a judgement depended on besides the row's own cells. A check that reads anything else from
 * outside the row needs a field here, or stale results would be given back.
 */
interface Judgement {
  catalogo: IndicesDeCatalogo;
  /** All that the other rows have to do with this one. */
  repeats: number;
  /**
   * The file's first spelling of the product's name. It appears in names and messages, so an edit
   * in another row can change this one.
   */
  producto: string | undefined;
}

function repeatsOf(cells: CeldasLeidas, conteos: ConteosDelArchivo, variantes: IndiceDeVariantes): number {
  const isRepeated = (count: number | undefined) => Number(count !== undefined && count > 1);
  // One bit for each kind of repeat, so that any combination has its own number: a repeated SKU
  // and a repeated variant give 1 + 8 = 9. Whether a value occurs twice or five times makes no
  // difference to the checks, so neither does it here.
  return (
    isRepeated(conteos.sku.get(cells.sku)) +
    2 * isRepeated(conteos.codigo.get(cells.codigo)) +
    4 * isRepeated(conteos.nombre.get(cells.claveCompleta)) +
    8 * isRepeated(variantes.conteo.get(cells.claveDePar))
  );
}

/** Nearly all rows are the same from one key press to the next, and are then given back as they are. */
const judged = new WeakMap<FilaDeProducto, Judgement>();

/**
 * Judges the row, or gives it back untouched if nothing that its last judgement depended on has
 * changed. The given row is not modified; a new judgement is a new object with fresh problems, so
 * those of the last review don't pile up.
 */
export function revisarFila(
  fila: FilaDeProducto,
  catalogo: IndicesDeCatalogo,
  conteos: ConteosDelArchivo,
  variantes: IndiceDeVariantes,
): FilaDeProducto {
  const cells = leerCeldas(fila.datos);
  const repeats = repeatsOf(cells, conteos, variantes);
  const producto = variantes.base.get(cells.claveDeNombre);
  const last = judged.get(fila);
  // The catalogue is compared by identity: another object means judging every row again, even with
  // equal contents. A row that was edited or got a new SKU is a new object and has no entry.
  if (last?.catalogo === catalogo && last.repeats === repeats && last.producto === producto) return fila;

  const problemas: ProblemaDeFila[] = [];
  // Fixes the level and returns the function that the checks call; both levels write to the same
  // list.
  const reportAs =
    (nivel: ProblemaDeFila['nivel']): Report =>
    (campo, codigo, mensaje) => {
      problemas.push({ campo, codigo, mensaje, nivel });
    };
  const review: Review = {
    fila,
    cells,
    catalogo,
    conteos,
    variantes,
    error: reportAs('error'),
    warning: reportAs('advertencia'),
  };
  const { error } = review;

  // Needed before the checks, as `checkVariant` measures the full name.
  const nombre = nombreParaMostrar(fila, catalogo, variantes);
  checkName(review);
  const variante = checkVariant(review, nombre);
  checkSku(review);
  checkBarcode(review);
  const categoria = checkCategory(review);
  // The checks hand results on: the price goes to `checkCost`, the expiry to `checkConsumption`,
  // and whether there is a usable variant to `checkNameOfCatalogue`. Each has to come before the
  // check that uses it.
  const precio = checkPrice(review);
  checkCost(review, precio);
  const impuesto = checkTax(review);
  const unidad = checkUnit(review);
  const proveedor = checkSupplier(review);
  // An error here doesn't stop the review: all checks run, so the user sees every problem of the
  // row at once.
  if (!cells.stock.ok) error('stock', 'formato', `Stock inicial: ${cells.stock.error}`);
  if (!cells.stockMinimo.ok) error('stockMinimo', 'formato', `Stock mínimo: ${cells.stockMinimo.error}`);
  const caducidad = checkExpiry(review);
  checkConsumption(review, caducidad);
  if (!cells.descontable.ok) error('descuentos', 'formato', `Participa en descuentos: ${cells.descontable.error}`);
  checkDescriptionAndPicture(review);
  checkRepeats(review);
  checkCodesOfCatalogue(review);
  const mayBeDuplicate = checkNameOfCatalogue(review, variante !== null);

  // True when the row adds a variant to a product that the catalogue already has in variants.
  const joinsProduct = variante !== null && catalogo.productosConVariantes.has(cells.claveDeNombre);
  // A null price always comes with an error; testing it as well tells the compiler that `precio`
  // is a number below. Warnings don't count, so a possible duplicate still gets its interpreted
  // product and is held back by its state.
  const isReadable = precio !== null && problemas.every(({ nivel }) => nivel !== 'error');
  // The order of the spreads matters: the flags for a joining variant must follow those of
  // category and supplier to override them. The price without tax uses the effective rate, which
  // for a product without its own depends on the branch.
  const interpretada: ProductoInterpretado | null = isReadable
    ? {
        nombre,
        variante,
        varianteDeProductoExistente: joinsProduct,
        sku: cells.sku,
        skuGenerado: fila.skuGenerado,
        codigo: cells.codigo || null,
        ...categoria,
        ...proveedor,
        // It takes over the category and the supplier of the other variants, so none is created for it.
        ...(joinsProduct && { categoriaNueva: false, proveedorNuevo: false }),
        ...unidad,
        precio,
        precioSinImpuesto: precioSinImpuesto(precio, tasaEfectiva(impuesto.impuesto, catalogo.tasaSucursal)),
        costo: valueOf(cells.costo),
        ...impuesto,
        stock: valueOf(cells.stock) ?? 0,
        stockMinimo: valueOf(cells.stockMinimo) ?? 0,
        caducidad,
        diasConsumo: valueOf(cells.diasConsumo),
        descontable: valueOf(cells.descontable) ?? true,
        descripcion: fila.datos.descripcion.trim() || null,
        imagen: valueOf(cells.imagen),
      }
    : null;
  const result = { ...fila, problemas, estado: stateOf(problemas, mayBeDuplicate), interpretada };
  // Stored under the result, not under the row that came in, because the result is what the next
  // review receives.
  judged.set(result, { catalogo, repeats, producto });
  return result;
}
