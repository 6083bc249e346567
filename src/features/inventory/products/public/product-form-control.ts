import type { Control } from 'react-hook-form';

/** Of any form whose fields have the names that the sections of the product sheet bind. */
export type ProductFormControl = Control<any, unknown, any>;
