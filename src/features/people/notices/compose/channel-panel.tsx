/** The notice as it arrives by each channel, and whether that channel reaches the recipient. */
import { CircleCheck, TriangleAlert } from 'lucide-react';
import { BrandMark } from '@/common/brand-mark';
import { ToggleGroup } from '@/common/ui/controls/toggle-group';
import type { AnnouncementChannel } from '../public/recent-announcements';
import type { NoticeText } from '../sending/use-notice-sender';
import { type ChannelCheck, channelCheck, type ChannelFacts, otherChannelHint } from './channel-checks';

/**
 * `as const` keeps the keys as the literals 'nubo' and 'whatsapp' instead of plain strings, so
 * that the pressed key fits `onChannelChange`.
 */
const CHANNELS = [
  { key: 'nubo', label: 'En Nubo' },
  { key: 'whatsapp', label: 'En WhatsApp' },
] as const;

/**
 * The Record type asks for a note per channel, so a channel added to the type doesn't compile
 * until it has one here.
 */
const NOTES: Record<AnnouncementChannel, string> = {
  nubo: 'Le suena el teléfono y le queda en su buzón. Sale al pulsar Enviar.',
  whatsapp: 'Aquí el título y el mensaje llegan en un solo bloque. Tú abres el chat; enviarlo lo haces tú.',
};

/**
 * Title and body are joined by one blank line: "Aviso" and "Hola" give "Aviso", an empty line,
 * "Hola". Nothing is trimmed and no placeholder is filled here, so the text must arrive ready.
 */
export const whatsappText = ({ title, body }: NoticeText): string => `${title}\n\n${body}`;

interface ChannelPanelProps {
  channel: AnnouncementChannel;
  onChannelChange: (channel: AnnouncementChannel) => void;
  /** With its placeholders filled. */
  text: NoticeText;
  facts: ChannelFacts;
}

/**
 * The chosen channel belongs to the caller. The panel derives the preview, the note, the check and
 * the hint from its props in each render, so they can't disagree about the channel.
 */
export function ChannelPanel({ channel, onChannelChange, text, facts }: ChannelPanelProps) {
  // `channelCheck` doesn't look at the guard: a linked member with quota left gets an 'ok' even
  // outside the sending hours. That is why the guard's own message is added under the check for
  // Nubo. On the WhatsApp side the same refusal arrives through the hint.
  const { guard } = facts;
  // Both parts must hold more than white space; a title alone still shows the prompt. Trimming
  // serves this test only, and the preview shows the text as it was written.
  const isWritten = Boolean(text.title.trim() && text.body.trim());
  // Speaks of the channel that is not selected, and is null while the facts are pending or when
  // that channel has no obstacle.
  const hint = otherChannelHint(channel, facts);
  // The checks sit in a `status` region, so a screen reader announces them when a lookup ends or
  // the channel changes.
  return (
    <div className="flex min-w-0 flex-col items-start gap-2.5 pb-3 wrap-anywhere">
      <ToggleGroup label="Canal" options={CHANNELS} isPressed={(key) => key === channel} onPress={onChannelChange} />
      <h3 className="text-sm font-medium">{isWritten ? `Así lo verá ${facts.name}` : 'Vista previa'}</h3>
      <div className="flex min-h-32 w-full flex-col justify-center rounded-card bg-recessed p-3 text-sm">
        {!isWritten ? (
          <p className="text-center text-secondary">
            Elige una plantilla o escribe el aviso y aquí verás lo que le llega.
          </p>
        ) : channel === 'nubo' ? (
          <PhoneNotification {...text} />
        ) : (
          <p className="ml-6 rounded-card rounded-tr-sm bg-success-soft px-3 py-2 whitespace-pre-wrap">
            {whatsappText(text)}
          </p>
        )}
      </div>
      <p className="text-xs text-secondary">{NOTES[channel]}</p>
      <div role="status" className="flex w-full flex-col gap-2 border-t border-line pt-2.5 text-sm">
        <ChannelCheckLine {...channelCheck(channel, facts)} />
        {hint && <p className="text-xs text-secondary">{hint}</p>}
        {channel === 'nubo' && !guard.ok && guard.reason === 'out_of_window' && (
          <p className="text-warning">{guard.message}</p>
        )}
      </div>
    </div>
  );
}

/**
 * The body keeps its line breaks through `whitespace-pre-wrap`, while the title runs on as a
 * single paragraph.
 */
const PhoneNotification = ({ title, body }: NoticeText) => (
  <div className="rounded-card border border-line bg-card p-3">
    <p className="mb-1.5 flex items-center gap-1.5 text-xs text-secondary">
      <BrandMark className="size-4.5 rounded-sm text-xs" />
      <span className="flex-1 font-medium tracking-wide">NUBO</span>
      <span>ahora</span>
    </p>
    <p className="font-semibold">{title}</p>
    <p className="whitespace-pre-wrap">{body}</p>
  </div>
);

/**
 * A check without a mark is one still being looked up: it gets no icon and a muted title. The
 * icon's size is set from the parent, so both icons share it.
 */
const ChannelCheckLine = ({ mark, title, detail }: ChannelCheck) => (
  <div className="flex gap-2 [&>svg]:mt-0.5 [&>svg]:size-3.5 [&>svg]:shrink-0">
    {mark === 'ok' && <CircleCheck aria-hidden className="text-success" />}
    {mark === 'warning' && <TriangleAlert aria-hidden className="text-warning" />}
    <div>
      <p className={mark ? 'font-medium' : 'text-secondary'}>{title}</p>
      {detail && <p className="text-xs text-secondary">{detail}</p>}
    </div>
  </div>
);
