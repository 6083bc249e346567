/** The columns of the member import, in the template's order. The header of each equals its key. */
export interface MemberImportColumn {
  /** In characters. */
  width: number;
  /**
   * Left out for an optional column. The template turns it into "(Requerido)" or "(Opcional)"
   * before the hint.
   */
  required?: boolean;
  /**
   * Written into row 2 of the template, under the header.
   */
  hint: string;
  /**
   * Written into row 3 as text, also for dates and amounts.
   */
  example: string;
}

/**
 * The order of the keys is the order of the columns in the template, and a renamed key is a
 * renamed header: files filled in with the old one would no longer match. "satisfies" checks the
 * entries but keeps the exact keys, which isMemberColumn narrows to.
 */
export const MEMBER_IMPORT_COLUMNS = {
  nombre: {
    width: 35,
    required: true,
    hint: 'Nombre completo del socio (Nombre Apellido Paterno Apellido Materno)',
    example: 'MARÍA LÓPEZ HERNÁNDEZ',
  },
  email: {
    width: 30,
    hint: 'Correo electrónico (opcional: sin correo, el socio se da de alta sin él)',
    example: 'maria.lopez@correo.example',
  },
  telefono: { width: 15, hint: 'Número de teléfono celular (10 dígitos)', example: '4481234567' },
  direccion: { width: 40, hint: 'Dirección completa del socio', example: 'Calle Principal #123, Col. Centro' },
  fecha_inscripcion: {
    width: 18,
    required: true,
    hint: 'Fecha de inscripción original (formato: YYYY-MM-DD)',
    example: '2025-01-15',
  },
  tipo_membresia: {
    width: 30,
    required: true,
    hint: 'Nombre exacto del tipo de membresía',
    example: 'Mensualidad (Plan Básico)',
  },
  fecha_vencimiento: {
    width: 18,
    required: true,
    hint: 'Fecha de vencimiento de la membresía (formato: YYYY-MM-DD)',
    example: '2025-02-15',
  },
  motivo_descuento: {
    width: 30,
    hint: 'Motivo del descuento aplicado (ej: Migración, Adulto mayor)',
    example: 'Migración del sistema anterior',
  },
  monto_descuento: { width: 18, hint: 'Monto a descontar de la membresía en pesos', example: '119' },
  metodo_pago: {
    width: 18,
    hint: 'Método de pago (EFECTIVO, TARJETA, TRANSFERENCIA). Por defecto: EFECTIVO',
    example: 'EFECTIVO',
  },
  comentarios: {
    width: 40,
    hint: 'Notas o comentarios adicionales sobre el socio',
    example: 'Cliente frecuente desde 2020',
  },
} satisfies Record<string, MemberImportColumn>;

/**
 * The header must match exactly, so "Nombre" is not a column. hasOwn keeps out inherited names
 * such as "constructor", which the "in" operator would accept.
 */
export const isMemberColumn = (header: string): header is keyof typeof MEMBER_IMPORT_COLUMNS =>
  Object.hasOwn(MEMBER_IMPORT_COLUMNS, header);

/** A roster may have its title above the headers. */
export const isMemberHeading = (cells: readonly string[]): boolean => cells.filter(isMemberColumn).length > 1;
