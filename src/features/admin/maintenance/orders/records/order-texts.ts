/** Texts that several dialogs of maintenance orders share. */
import { addDaysToDay, type DayString, dayStringInZone } from '@/common/days/calendar-days';
import { timeOfDayInZone } from '@/common/days/clock-times';
import { formatInZone } from '@/common/days/date-texts';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';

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

/** "hoy, 14:30", "ayer, 09:05" or "9 dic, 18:00"; empty for what is no instant. */
export function fechaHoraRelativa(stored: string | null, today: DayString, zone: string): string {
  const instant = leerMarcaDeTiempo(stored);
  if (instant === null) return '';
  const day = dayStringInZone(instant, zone);
  const name =
    (day === today && 'hoy') ||
    (day === addDaysToDay(today, -1) && 'ayer') ||
    formatInZone(instant, { day: 'numeric', month: 'short' }, zone);
  return `${name}, ${timeOfDayInZone(instant, zone)}`;
}
