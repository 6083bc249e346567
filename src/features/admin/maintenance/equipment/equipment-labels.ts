/** How screens name what equipment and orders hold. */
export const CATEGORIAS_DE_EQUIPO: Readonly<Record<string, string>> = {
  CARDIO: 'Cardio',
  STRENGTH: 'Fuerza',
  FREE_WEIGHTS: 'Peso libre',
  FUNCTIONAL: 'Funcional',
  OTHER: 'Otro',
};

/**
 * The same keys as the status buttons of the edit form, here with the full wording.
 */
export const ESTADOS_DE_EQUIPO: Readonly<Record<string, string>> = {
  OPERATIONAL: 'Operativo',
  OUT_OF_SERVICE: 'Fuera de servicio',
  RETIRED: 'Dado de baja',
};

/**
 * The order history shows the stored type when it has no entry here.
 */
export const TIPOS_DE_ORDEN: Readonly<Record<string, string>> = {
  PREVENTIVE: 'Preventivo',
  CORRECTIVE: 'Correctivo',
};
