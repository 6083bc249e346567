/** The form of one product, new or stored. */
import { z } from 'zod';
import type { Cents } from '@/common/money/cents';
import { esquemaDeCaducidad, esquemaDeDiasParaConsumir } from '../public/product-form-rules';

/**
 * Shared by stock and minimum stock, which refuse 1.5 but accept null for an emptied field.
 */
const WHOLE = 'Usa un número entero';

/** `name` has its own rule, because a variant's name may be a single letter. */
export const esquemaDelProducto = (name: z.ZodType<string, string>) =>
  z.object({
    name,
    sku: z.string().trim().min(3, 'El SKU debe tener al menos 3 caracteres'),
    barcode: z.string().trim(),
    description: z.string(),
    category: z.string().min(1, 'Selecciona una categoría'),
    unit: z.string().min(1, 'Selecciona una unidad de medida'),
    price: z
      .number()
      .nullable()
      .refine((price) => Number(price) > 0, 'El precio debe ser mayor a 0'),
    cost: z.number().min(0, 'El costo debe ser mayor o igual a 0').nullable(),
    stock: z.number().int(WHOLE).min(0, 'El stock debe ser mayor o igual a 0').nullable(),
    minStock: z.number().int(WHOLE).min(0, 'El stock mínimo debe ser mayor o igual a 0').nullable(),
    batchExpirationDate: esquemaDeCaducidad,
    consumptionDays: esquemaDeDiasParaConsumir,
    supplier: z.string(),
    active: z.boolean(),
    isDiscountable: z.boolean(),
    taxMode: z.enum(['INHERIT', 'CUSTOM']),
    taxCustom: z.enum(['zero', 'border', 'other', 'exempt']),
    taxCustomRate: z
      .string()
      .transform((text) => Number(text.trim()))
      .pipe(z.number('Escribe un porcentaje').min(0, 'Mínimo 0 %').max(100, 'Máximo 100 %')),
  });

type Schema = ReturnType<typeof esquemaDelProducto>;
/**
 * What the fields hold while the user types. It differs from the output in taxCustomRate: text
 * here, a number from 0 to 100 once parsed. "12.5" becomes 12.5, blank text becomes 0 and passes,
 * and "abc" becomes NaN, which is refused.
 */
export type ProductFormValues = z.input<Schema>;
export type ProductFormOutput = z.output<Schema>;

/**
 * Fits the `name` parameter of esquemaDelProducto. "Té" passes and "M" doesn't, so a one-letter
 * variant needs a different rule.
 */
export const NOMBRE_DEL_PRODUCTO = z.string().min(2, 'El nombre debe tener al menos 2 caracteres');

/**
 * A valid start for the types but not for saving: name, SKU, category and unit are blank, and a
 * null price counts as 0, which is not above 0. Cost may stay null, and the blank tax rate doesn't
 * block.
 */
export const EMPTY_PRODUCT: ProductFormValues = {
  name: '',
  sku: '',
  barcode: '',
  description: '',
  category: '',
  unit: '',
  price: null as Cents | null,
  cost: null as Cents | null,
  stock: 0,
  minStock: 0,
  batchExpirationDate: '',
  consumptionDays: null,
  supplier: '',
  active: true,
  isDiscountable: true,
  taxMode: 'INHERIT',
  taxCustom: 'zero',
  taxCustomRate: '',
};
