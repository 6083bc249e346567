/** What a terminal's event codes mean. The door and the set-up wizard read them with the same tables. */

export interface VeredictoDelTerminal {
  veredicto: 'CONCEDIDO' | 'RECHAZADO' | 'NO_ES_AUTENTICACION' | 'DESCONOCIDO';
  /** Empty unless the terminal refused. */
  motivoRechazo: string;
  metodo: string;
}

const AUTHENTICATION_MAJOR = 5;

const VERIFY_MODE_LABELS: Readonly<Record<number, string>> = {
  1: 'tarjeta',
  2: 'contraseña',
  16: 'múltiple',
  38: 'huella',
  75: 'rostro',
  101: 'contraseña',
};

const DENIAL_CODE_TEXTS: Readonly<Record<number, string>> = {
  3: 'la contraseña no coincide',
  4: 'se agotó el tiempo para autenticarse',
  5: 'se superó el número de intentos',
  6: 'no tiene permiso para esta puerta',
  7: 'su credencial todavía no está vigente',
  8: 'su credencial está fuera de vigencia en el terminal',
  9: 'su credencial no existe en el terminal',
  10: 'control antirretorno: no registró la salida anterior',
  39: 'la huella no coincide',
  76: 'el rostro no coincide',
  113: 'está en la lista de no autorizados',
  151: 'la contraseña no coincide',
};

/** Signals of the lock, the exit button, the door contact and the alarm output. */
const NON_AUTHENTICATION_MINORS = { first: 17, last: 30 };

export function classifyTerminalEvent(codes: {
  majorEventType?: number | null;
  subEventType?: number | null;
}): VeredictoDelTerminal {
  const minor = codes.subEventType;
  const blank = { motivoRechazo: '', metodo: 'desconocido' };
  if (
    codes.majorEventType !== AUTHENTICATION_MAJOR ||
    minor == null ||
    (minor >= NON_AUTHENTICATION_MINORS.first && minor <= NON_AUTHENTICATION_MINORS.last)
  ) {
    return { ...blank, veredicto: 'NO_ES_AUTENTICACION' };
  }
  const [metodo, motivoRechazo] = [VERIFY_MODE_LABELS[minor], DENIAL_CODE_TEXTS[minor]];
  if (metodo) return { ...blank, veredicto: 'CONCEDIDO', metodo };
  return motivoRechazo ? { ...blank, veredicto: 'RECHAZADO', motivoRechazo } : { ...blank, veredicto: 'DESCONOCIDO' };
}
