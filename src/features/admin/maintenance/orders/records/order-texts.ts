/** Texts that several dialogs of maintenance orders share. */

/** Under every free text: it may reach the technician, or the log that all staff read. */
export const AYUDA_DE_TEXTO_LIBRE = 'No escribas datos personales de socios ni contraseñas.';

interface CancelledProvider {
  name: string;
  conPortal: boolean;
}

export function textoDeCancelacion(equipment: string | null, provider: CancelledProvider | null): string {
  const order = equipment ? `la orden de «${equipment}»` : 'esta orden';
  const told =
    provider &&
    ` ${provider.name} ${provider.conPortal ? 'la verá cancelada en su portal.' : 'no usa el portal: avísale tú.'}`;
  return `Se cancelará ${order}. No se puede deshacer: si el equipo aún necesita el servicio, habrá que solicitar otra orden.${told ?? ''}`;
}
