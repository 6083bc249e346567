/** For a terminal that answers, but not with the user and the password that this computer has for it. */
export const PASSWORD_REFUSED = {
  label: 'Contraseña rechazada',
  remedy: 'En Configuración → Control de Acceso, edita el terminal y escribe su usuario y su contraseña actuales.',
};
