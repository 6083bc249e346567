/** What leads out of the program: telephone, mail, WhatsApp and web. None of it opens in the role preview. */
import type { AnchorHTMLAttributes, MouseEvent } from 'react';
import { blockWriteInPreview } from '../preview/preview-writes';
import { whatsappChatUrl, whatsappShareUrl } from '../text/whatsapp';

/** Numbers and addresses are typed by people: what would add fields to the link ("?cc=", "#") is encoded. */
const typedPart = (text: string) => encodeURIComponent(text).replace(/%(20|2B|40)/g, decodeURIComponent);

export const telHref = (number: string) => `tel:${typedPart(number)}`;
export const mailtoHref = (address: string) => `mailto:${typedPart(address)}`;

/**
 * Hands the address to the operating system, through the main process. False when the preview refused it; `detail` says
 * in Spanish what was meant to happen, as "Enviar por WhatsApp".
 */
export function openExternal(url: string, detail: string): boolean {
  if (blockWriteInPreview('external', detail)) return false;
  window.open(url, '_blank', 'noopener,noreferrer');
  return true;
}

export function openWhatsApp(phone: string, text: string): boolean {
  return openExternal(whatsappChatUrl(phone, text), 'Enviar por WhatsApp');
}

export function shareOnWhatsApp(text: string): boolean {
  return openExternal(whatsappShareUrl(text), 'Compartir por WhatsApp');
}

/** Opens the page where a member signs documents, in a window of its own. Throws when the desk could not open it. */
export async function openSignaturePage(url: string): Promise<boolean> {
  const detail = 'Abrir la página de firma';
  const system = window.api?.system;
  if (!system?.abrirVentanaDeFirma) return openExternal(url, detail);
  if (blockWriteInPreview('external', detail)) return false;
  const answer = await system.abrirVentanaDeFirma({ url });
  if (!answer.success) throw new Error(answer.error?.message || 'No se pudo abrir la página de firma');
  return true;
}

function guardExternalClick(detail: string) {
  return (event: Pick<MouseEvent, 'preventDefault'>): void => {
    if (blockWriteInPreview('external', detail)) event.preventDefault();
  };
}

interface ExternalLinkProps extends AnchorHTMLAttributes<HTMLAnchorElement> {
  href: string;
  /** What the link does, in Spanish, for the refusal. */
  detail: string;
}

export function ExternalLink({ href, detail, children, ...attributes }: ExternalLinkProps) {
  return (
    <a href={href} {...attributes} onClick={guardExternalClick(detail)}>
      {children}
    </a>
  );
}
