/** For a terminal out of the box. It refuses every password, because its own is only chosen when it is activated. */
export const NEVER_ACTIVATED =
  'El terminal es nuevo y todavía no está activado. Actívalo desde su pantalla y vuelve a intentar.';
