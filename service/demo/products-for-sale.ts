/**
 * The counter's price list. A category has its icon and its colours on light and on dark; a product: price, the gym's
 * cost, how many a week all its variants sell, supplier, unit, days that a fresh lot keeps, days until it is used up,
 * and its variants.
 */

const PRICE_LIST = `
Bebidas | CupSoda #0284c7 #38bdf8
  Agua natural | 15 | 45% | 90 | aqua | bot | 540 | - | Tamaño: 600 ml, 1 L, 1.5 L
  Suero hidratante | 32 | 68% | 45 | aqua | bot | 420 | - | Sabor: Coco, Fresa, Fresa-kiwi, Mora azul, Naranja-mandarina, Uva
  Isotónica Brío | 28 | 66% | 30 | aqua | bot | 300 | - | Sabor: Moras, Lima-limón, Frutas, Naranja
  Energética Trueno | 42 | 70% | 18 | aqua | pz | 380 | - | Sabor: Original, Ultra, Mango loco, Ultra rosa
  Agua mineral | 20 | 50% | 10 | aqua | bot | 540 | -
  Agua de coco | 35 | 62% | 8 | aqua | pz | 270 | -
  Kombucha | 48 | 60% | 7 | abarrotes | bot | 75 | - | Sabor: Jengibre, Frutos rojos, Jamaica
  Isotónica Cumbre | 27 | 66% | 26 | aqua | bot | 300 | - | Sabor: Naranja, Ponche de frutas, Lima-limón, Uva, Moras
  Té helado | 26 | 55% | 8 | aqua | bot | 300 | - | Sabor: Limón, Durazno, Verde
Proteínas | Egg #ca8a04 #facc15
  Proteína Whey 2 lb | 790 | 72% | 4 | nutricion | pz | 540 | 30 | Sabor: Chocolate, Vainilla, Fresa, Cookies & cream
  Proteína Whey 5 lb | 1650 | 75% | 2 | nutricion | pz | 540 | 75 | Sabor: Chocolate, Vainilla, Fresa
  Proteína vegana 2 lb | 890 | 71% | 1 | nutricion | pz | 480 | 30 | Sabor: Chocolate, Vainilla
  Scoop de proteína | 35 | 50% | 25 | nutricion | srv | - | - | Sabor: Chocolate, Vainilla
  Caseína 2 lb | 920 | 74% | 0.5 | nutricion | pz | 480 | 40
  Proteína isolate 2 lb | 1090 | 74% | 1.2 | nutricion | pz | 540 | 30 | Sabor: Chocolate, Vainilla, Café
Suplementos | FlaskConical #7c3aed #a78bfa
  Creatina monohidratada | 480 | 68% | 4 | nutricion | pz | 700 | 60 | Tamaño: 300 g, 500 g, 1 kg
  BCAA 300 g | 520 | 70% | 2 | nutricion | pz | 600 | 30 | Sabor: Sandía, Mora azul, Limón
  Preentreno 30 servicios | 640 | 70% | 3 | nutricion | pz | 500 | 30 | Sabor: Ponche de frutas, Manzana verde, Mango
  Preentreno por toma | 30 | 45% | 14 | nutricion | srv
  Glutamina 300 g | 410 | 70% | 0.7 | nutricion | pz | 600 | 40
  Multivitamínico 60 tabletas | 290 | 65% | 1.2 | nutricion | pz | 600 | 60
  Omega 3 90 cápsulas | 330 | 66% | 0.8 | nutricion | pz | 600 | 90
  Quemador 60 cápsulas | 560 | 70% | 0.8 | nutricion | pz | 520 | 30
  Magnesio 60 cápsulas | 240 | 62% | 0.5 | nutricion | pz | 600 | 60
  Colágeno hidrolizado | 360 | 66% | 1 | nutricion | pz | 600 | 30 | Sabor: Natural, Frutos rojos
  Gel energético | 38 | 62% | 6 | nutricion | pz | 400 | - | Sabor: Vainilla, Moras, Limón
Botanas | Cookie #ea580c #fb923c
  Barra de proteína | 45 | 66% | 32 | nutricion | pz | 210 | - | Sabor: Chocolate, Crema de cacahuate, Galleta, Coco, Caramelo
  Galletas de avena | 28 | 55% | 12 | abarrotes | pz | 60 | - | Sabor: Arándano, Chocolate, Nuez
  Cacahuates horneados | 18 | 55% | 12 | abarrotes | pz | 150 | - | Sabor: Natural, Chile limón
  Almendras 40 g | 32 | 62% | 8 | abarrotes | pz | 180 | -
  Plátano | 8 | 45% | 30 | abarrotes | pz | 6 | - | sin IVA
  Manzana | 12 | 50% | 16 | abarrotes | pz | 14 | - | sin IVA
  Yogur griego | 34 | 64% | 10 | abarrotes | pz | 24 | - | Sabor: Natural, Fresa, Moras
  Crema de cacahuate 450 g | 135 | 66% | 1.5 | abarrotes | pz | 300 | 30
  Chips de nopal | 30 | 55% | 5 | abarrotes | pz | 120 | - | Sabor: Natural, Chile limón
  Mezcla de nueces 60 g | 36 | 60% | 6 | abarrotes | pz | 180 | -
Café | Coffee #92400e #d6a46c
  Café americano | 28 | 30% | 28 | cafe | srv | - | - | Tamaño: 8 oz, 12 oz
  Espresso | 25 | 32% | 10 | cafe | srv | - | - | Tamaño: Sencillo, Doble
  Licuado | 55 | 40% | 20 | abarrotes | srv | - | - | Sabor: Plátano-avena, Fresa, Verde, Chocomilk
  Avena con fruta | 45 | 40% | 9 | abarrotes | srv
Accesorios | Dumbbell #475569 #94a3b8
  Guantes de entrenamiento | 260 | 50% | 2 | textiles | pz | - | - | Talla: S, M, L, XL
  Shaker 700 ml | 120 | 45% | 3 | nutricion | pz | - | - | Color: Negro, Azul, Rosa
  Toalla deportiva | 130 | 45% | 2.5 | textiles | pz | - | - | Color: Gris, Azul, Verde
  Candado para casillero | 95 | 48% | 4 | textiles | pz
  Cuerda para saltar | 150 | 45% | 1 | textiles | pz
  Banda de resistencia | 110 | 42% | 1.5 | textiles | pz | - | - | Presentación: Ligera, Media, Fuerte
  Cinturón de levantamiento | 480 | 52% | 0.5 | textiles | pz | - | - | Talla: M, L, XL
  Muñequeras | 180 | 45% | 0.8 | textiles | pz
  Vendas para box | 90 | 42% | 1.5 | textiles | pz | - | - | Color: Rojo, Negro
  Termo 1 L | 280 | 48% | 1 | textiles | pz | - | - | Color: Negro, Blanco, Verde
  Tapete de yoga | 340 | 46% | 0.8 | textiles | pz | - | - | Color: Morado, Gris, Azul
  Rodillera | 210 | 48% | 0.8 | textiles | pz | - | - | Talla: S, M, L
  Straps | 170 | 42% | 0.8 | textiles | pz
  Faja deportiva | 190 | 45% | 0.6 | textiles | pz | - | - | Talla: S, M, L
Ropa | Shirt #be185d #f472b6
  Playera Ánimo caballero | 290 | 42% | 1.5 | textiles | pz | - | - | Talla: S, M, L, XL
  Playera Ánimo dama | 290 | 42% | 1.5 | textiles | pz | - | - | Talla: XS, S, M, L
  Leggings | 420 | 48% | 1 | textiles | pz | - | - | Talla: S, M, L
  Calcetas deportivas | 85 | 40% | 2 | textiles | pz | - | - | Talla: Chica, Grande
  Gorra Ánimo | 240 | 42% | 0.6 | textiles | pz
  Short deportivo | 320 | 45% | 1 | textiles | pz | - | - | Talla: S, M, L, XL
  Sudadera Ánimo | 590 | 46% | 0.8 | textiles | pz | - | - | Talla: S, M, L, XL
`;

/**
 * The keys are what the fifth column of the price list refers to. readProduct casts that column
 * without checking it, so a new supplier in the list needs its entry here as well.
 */
export const SUPPLIERS = {
  aqua: ['Distribuidora Aqua Bajío', 'Rogelio Mendieta', '4420908871'],
  nutricion: ['Nutrición Total del Centro', 'Karla Espino', '5508132290'],
  textiles: ['Textiles Guanajuato', 'Manuel Arredondo', '4770126654'],
  abarrotes: ['Abarrotes La Central', 'Teresa Rangel', '4420167043'],
  cafe: ['Café Sierra Gorda', 'Emilio Trejo', '4410020395'],
} as const;

/**
 * One line of the list after parsing. Variants are not products of their own here: they share the
 * price, the cost and the demand of their line.
 */
export interface PricedProduct {
  name: string;
  price: number;
  /**
   * A fraction of the price: 45% in the list becomes 0.45.
   */
  costShare: number;
  /**
   * May be below one: 0.5 is a piece every two weeks.
   */
  weekly: number;
  supplier: keyof typeof SUPPLIERS;
  unit: 'pz' | 'bot' | 'srv';
  /**
   * Null where the list has a dash or the line ends earlier, as for a coffee that is prepared on
   * the spot.
   */
  keeps: number | null;
  /**
   * Null in the same cases as `keeps`.
   */
  lasts: number | null;
  isTaxed: boolean;
  /** What sets the variants apart, and their names; none for a product that comes in one form. */
  option: string | null;
  /**
   * Empty exactly when `option` is null.
   */
  variants: readonly string[];
}

/**
 * A heading of the list with the products that follow it, in the order of the list.
 */
export interface PricedCategory {
  name: string;
  icon: string;
  color: string;
  colorDark: string;
  products: PricedProduct[];
}

/**
 * A dash holds the place of a column that is skipped, and a column beyond the end of the line is
 * undefined. Both give null rather than 0 or NaN.
 */
const numberOrNull = (text: string | undefined) => (text && text !== '-' ? Number(text) : null);

/**
 * Columns are told apart by position alone, so one in the middle needs its dash, while those at
 * the end can be dropped: 'Preentreno por toma' stops after its unit and gets null, null and no
 * variants. The separator includes its spaces; a bar without them would not split.
 */
function readProduct(line: string): PricedProduct {
  const [name, price, cost, weekly, supplier, unit, keeps, lasts, more = ''] = line.trim().split(' | ');
  // The last column holds either variants or the tax note. 'Talla: S, M, L' gives the option
  // 'Talla' and three variants. 'sin IVA' has no colon, so `variants` stays undefined and the
  // product comes in one form, untaxed.
  const [option, variants] = more.split(': ');
  return {
    name: name!,
    price: Number(price),
    costShare: parseInt(cost!, 10) / 100,
    weekly: Number(weekly),
    supplier: supplier as PricedProduct['supplier'],
    unit: unit as PricedProduct['unit'],
    keeps: numberOrNull(keeps),
    lasts: numberOrNull(lasts),
    isTaxed: more !== 'sin IVA',
    option: variants ? option! : null,
    variants: variants?.split(', ') ?? [],
  };
}

/**
 * No brand may appear twice, or two products of the same round would get the same name.
 */
const BRANDS = 'Cumbre Norte Cóndor Volcán Laguna Quetzal Ceiba Halcón Maguey Jaguar Mezquite Cobre Roble Bravo'.split(
  ' ',
);

/** For a large catalogue: the price list again under other brands, each with low demand. */
export function* moreBrands(): Generator<PricedCategory> {
  // Never ends by itself, so the caller has to stop taking categories. A round yields each
  // category once per brand, 7 times 14 or 98 in all, and a category's name comes back with every
  // brand: whoever consumes this must expect categories that it has already seen.
  for (let round = 1; ; round++)
    for (const brand of BRANDS)
      for (const category of readPriceList()) {
        // The number keeps names distinct between rounds: 'Straps Norte' in the first, 'Straps
        // Norte 2' in the second.
        const nameOf = ({ name }: PricedProduct) => `${name} ${brand}${round > 1 ? ` ${round}` : ''}`;
        // Agua natural sells 90 a week, and under another brand 2.25. Price, cost, supplier and
        // variants stay those of the original line.
        const products = category.products.map((line) => ({ ...line, name: nameOf(line), weekly: line.weekly / 40 }));
        yield { ...category, products };
      }
}

/**
 * Parses the text anew on each call, so a caller may change the result without touching what
 * others get.
 */
export function readPriceList(): PricedCategory[] {
  const categories: PricedCategory[] = [];
  for (const line of PRICE_LIST.trim().split('\n')) {
    // Indentation alone tells a product from a category, and a product joins the latest category.
    // The trim before the split removes the line break at the start, so that the first line is a
    // heading and `at(-1)` finds something.
    if (line.startsWith(' ')) categories.at(-1)!.products.push(readProduct(line));
    else {
      // A heading has one bar; what follows is split by spaces, so an icon's name can't contain
      // one.
      const [name, look] = line.split(' | ');
      const [icon, color, colorDark] = look!.split(' ');
      // Starts without products; the indented lines that follow fill it.
      categories.push({ name: name!, icon: icon!, color: color!, colorDark: colorDark!, products: [] });
    }
  }
  return categories;
}
