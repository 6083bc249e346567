/** Why a terminal's move failed, what to do about it, and which way out the screen offers. */
import { splitErrorText } from '@/common/rules/access/terminal-error-text';

/**
 * The wording of one failed move, with the kind of recovery that fits it.
 */
export interface MigrationErrorInfo {
  title: string;
  hint: string;
  /**
   * Each value is returned by some case below; 'retry-or-discover' only by the default one, for a
   * terminal that did not answer.
   */
  recovery: 'retry' | 'retry-or-discover' | 'credentials' | 'discover' | 'manual-edit' | 'direct-link' | 'fix-proposal';
}

/**
 * The code picks the case, while the text supplies the detail shown in the hint. An absent or
 * unlisted code lands in the default, so there is an explanation for any input.
 */
export function moveErrorExplanation(code?: string, text = ''): MigrationErrorInfo {
  const { code: reason, message } = splitErrorText(text);
  switch (code) {
    case 'MOVE_TEMP_IP_FAILED':
      // A refused permission and a failed preparation share one code, so the message tells them
      // apart: "cancel" anywhere in it, in either letter case, means the former. Rewording that
      // message without the word would show the general failure instead. The trim drops the space
      // left when the message is empty.
      return /cancel/i.test(message)
        ? {
            title: 'Se canceló el permiso de administrador',
            hint: 'Windows pide permiso una sola vez para hablarle al terminal en su red de fábrica. No se cambió nada en el terminal.',
            recovery: 'retry',
          }
        : {
            title: 'No se pudo preparar el acceso temporal',
            hint: `No se pudo agregar la IP temporal a la tarjeta de red. ${message}`.trim(),
            recovery: 'retry',
          };
    case 'MOVE_AUTH_FAILED':
      return {
        title: 'El terminal rechazó las credenciales',
        hint: 'Usuario o contraseña incorrectos. La red del terminal no se modificó.',
        recovery: 'credentials',
      };
    case 'MOVE_NOT_ACTIVATED':
      return {
        title: 'El terminal todavía no está activado',
        hint: 'Es nuevo: actívalo desde su pantalla y vuelve a intentar con la contraseña que le pongas ahí. Su red no se modificó.',
        recovery: 'credentials',
      };
    // The change has already been applied here, so repeating the move at the old address would not
    // help; the terminal has to be found first.
    case 'MOVE_REPROBE_FAILED':
      return {
        title: 'El terminal no respondió en la IP nueva',
        hint: 'Se aplicó el cambio pero no contesta ahí. Puede haber tomado otra IP o estar reiniciando: búscalo en la red para adoptar la IP real.',
        recovery: 'discover',
      };
    // The terminal is already at its new address and just the record lags behind. An empty message
    // also gives way to the fixed hint, because the fallback uses || and not ??.
    case 'MOVE_PERSIST_FAILED':
      return {
        title: 'El terminal se movió, pero no se guardó la IP',
        hint: message || 'Edita el dispositivo y escribe la IP nueva manualmente.',
        recovery: 'manual-edit',
      };
    case 'MOVE_BLOCKED_DIRECT_LINK':
      return {
        title: 'Este terminal está en cable directo',
        hint:
          message ||
          'Migrar su IP por ese cable lo dejaría inalcanzable: por ahí no hay red del gimnasio. No se tocó el terminal.',
        recovery: 'direct-link',
      };
    // Both codes are cured by choosing another address, so they share one way out.
    case 'MOVE_TARGET_IN_USE':
    case 'VALIDATION_ERROR':
      return {
        title: 'La IP de destino no sirve',
        hint: message || 'Elige otra IP libre en la red del gimnasio.',
        recovery: 'fix-proposal',
      };
    default: {
      // This code is the one carried inside the text, not the one that chose the case. A move that
      // failed under an unlisted code, with DEVICE_OFFLINE in its text, therefore offers the
      // search as well as the retry.
      const isSilent = reason === 'DEVICE_OFFLINE';
      return {
        title: 'No se pudo migrar el terminal',
        hint: isSilent
          ? `${message} Si ya tiene otra IP, búscalo en la red.`
          : message || 'Error desconocido durante la migración.',
        recovery: isSilent ? 'retry-or-discover' : 'retry',
      };
    }
  }
}
