/**
 * The `control` of any form whose fields have the names that the sections of the product sheet bind. The library's own
 * type fits one form only, also when the section needs less than the form has.
 */
export type ProductFormControl = any;
