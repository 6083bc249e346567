/** Whether each channel can reach the recipient, in the words of the compose dialog. */
import { ANNOUNCEMENT_WEEKLY_QUOTA, type AnnouncementGuardResult } from '@/common/rules/notices/announcement-guard';
import { uncapitalized } from '@/common/text/words';
import type { AnnouncementChannel } from '../public/recent-announcements';

export interface ChannelFacts {
  name: string;
  phone: string | null;
  /** The installation sends single notices through the member app. */
  isAppEnabled: boolean;
  /** The user has the right to send through it. */
  mayUseApp: boolean;
  isLinked: boolean;
  /** The link could not be looked up, so nobody may say that there is none. */
  isLinkUnknown: boolean;
  /** The caller is still looking up the link or the phone. */
  isPending: boolean;
  isQuotaUsedUp: boolean;
  /** When it frees, as "mañana a las 09:00". */
  quotaFrees: string | null;
  guard: AnnouncementGuardResult;
}

export interface ChannelCheck {
  mark?: 'ok' | 'warning';
  title: string;
  detail?: string;
}

const LINK_UNKNOWN = 'No se pudo comprobar si tiene Nubo vinculado';

const QUOTA = ANNOUNCEMENT_WEEKLY_QUOTA.member;

function nuboCheck({
  name,
  phone,
  isAppEnabled,
  mayUseApp,
  isLinked,
  isLinkUnknown,
  isPending,
  isQuotaUsedUp,
  quotaFrees,
}: ChannelFacts): ChannelCheck {
  if (isPending) return { title: 'Comprobando el vínculo…' };
  if (!isAppEnabled) return { mark: 'warning', title: 'El envío por Nubo aún no está disponible' };
  const alternative = phone ? 'WhatsApp sigue disponible.' : undefined;
  if (isLinkUnknown) return { mark: 'warning', title: LINK_UNKNOWN, detail: alternative };
  if (!isLinked) return { mark: 'warning', title: `${name} no tiene Nubo vinculado`, detail: alternative };
  if (!mayUseApp) return { mark: 'warning', title: 'No tienes permiso para enviar por Nubo', detail: alternative };
  if (!isQuotaUsedUp)
    return { mark: 'ok', title: `${name} tiene Nubo vinculado`, detail: `Hasta ${QUOTA} avisos por semana.` };
  return {
    mark: 'warning',
    title: `Este socio ya recibió sus ${QUOTA} avisos de esta semana`,
    detail: [quotaFrees && `Podrás volver a avisarle ${quotaFrees}.`, alternative].filter(Boolean).join(' '),
  };
}

function whatsappCheck({ phone, isPending }: ChannelFacts): ChannelCheck {
  if (isPending) return { title: 'Buscando su teléfono…' };
  if (!phone) return { mark: 'warning', title: 'No tiene teléfono registrado' };
  return { mark: 'ok', title: `Tiene WhatsApp: ${phone}`, detail: 'Ni cuota ni horario: este canal lo disparas tú.' };
}

export const channelCheck = (channel: AnnouncementChannel, facts: ChannelFacts): ChannelCheck =>
  channel === 'nubo' ? nuboCheck(facts) : whatsappCheck(facts);

/** Why the member app can't send. A used-up quota isn't named here: its own line says it. */
export function nuboBlocker(facts: ChannelFacts): string | null {
  const { isAppEnabled, isPending, isLinked, isLinkUnknown, isQuotaUsedUp, guard } = facts;
  if (!isAppEnabled) return 'Disponible cuando el API esté listo';
  if (isPending) return null;
  if (isLinkUnknown) return LINK_UNKNOWN;
  if (!isLinked) return 'Este socio no tiene Nubo vinculado';
  return guard.ok || isQuotaUsedUp ? null : guard.message;
}

export function otherChannelHint(channel: AnnouncementChannel, facts: ChannelFacts): string | null {
  if (facts.isPending) return null;
  if (channel === 'nubo') return facts.phone ? null : 'Por WhatsApp no se puede: no tiene teléfono registrado.';
  const blocker = nuboBlocker(facts)?.replace(/\.$/, '');
  return blocker ? `Por Nubo no se puede: ${uncapitalized(blocker)}.` : null;
}
