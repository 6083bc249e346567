/** Addresses that open WhatsApp with a prepared text, and the texts the desk prepares itself. */

const CLICK_TO_CHAT = 'https://wa.me';

/** The longest share address (with its encoded text) that screens offer. */
const WHATSAPP_MESSAGE_MAX = 1800;

/** A number without country code is a Mexican one; any other goes out as it was written. */
export function whatsappNumber(phone: string): string {
  const digits = phone.replace(/\D/g, '');
  return digits.length === 10 ? `52${digits}` : digits;
}

export function whatsappChatUrl(phone: string, text: string): string {
  return `${CLICK_TO_CHAT}/${whatsappNumber(phone)}?text=${encodeURIComponent(text)}`;
}

/** Without a number: the user picks the chat. */
export function whatsappShareUrl(text: string): string {
  return `${CLICK_TO_CHAT}/?text=${encodeURIComponent(text)}`;
}

/** Such a text is copied and pasted instead. */
export const isTooLongForWhatsApp = (text: string): boolean => whatsappShareUrl(text).length > WHATSAPP_MESSAGE_MAX;

export interface MaintenanceRequestDetails {
  branchName?: string | null;
  requesterName?: string | null;
  /** Written out, as "5 de marzo de 2025". */
  date?: string | null;
}

export const WHATSAPP_TEMPLATES = {
  MAINTENANCE_REQUEST: (provider: string, equipment: readonly string[], details: MaintenanceRequestDetails): string => {
    const noun = equipment.length === 1 ? 'este equipo' : 'estos equipos';
    const footer = [
      details.branchName && `Sucursal: ${details.branchName}`,
      details.requesterName && `Solicita: ${details.requesterName}`,
      details.date,
    ].filter(Boolean);
    return [
      `Hola ${provider}, necesitamos revisar ${noun}:`,
      ...equipment,
      ...(footer.length > 0 ? [footer.join(' · ')] : []),
    ].join('\n\n');
  },
};
