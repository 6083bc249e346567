/** Writes one notice to one person, and sends it through the member app or hands it to WhatsApp. */
import { MessageCircle, Send } from 'lucide-react';
import { type SubmitEvent, useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import type { AccessKey } from '@/common/access/access-tree';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { openWhatsApp } from '@/common/links/outside-links';
import { isPreviewActive } from '@/common/preview/preview-writes';
import { guardAnnouncementText } from '@/common/rules/notices/announcement-guard';
import { describeUnresolved, fillPlaceholders } from '@/common/rules/notices/placeholders';
import { Button } from '@/common/ui/controls/button';
import { ErrorLine } from '@/common/ui/fields/error-line';
import { FORM_DIALOG_CLASS, FormDialogBody, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { GuardedDialog } from '@/common/ui/forms/guarded-dialog';
import { useDialogEdits } from '@/common/ui/forms/user-changes';
import { DialogCancel, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';
import { announcementFeatureFlags } from '../compose/announcement-feature-flags';
import { type ChannelFacts, nuboBlocker } from '../compose/channel-checks';
import { ChannelPanel, whatsappText } from '../compose/channel-panel';
import { PlaceholderFields } from '../compose/placeholder-fields';
import { usableContact } from '../compose/recipient';
import { TemplatePicker } from '../compose/template-picker';
import { useDecidedOnce } from '../compose/use-decided-once';
import { usePlaceholderValues } from '../compose/use-placeholder-values';
import { useTemplateChoice } from '../compose/use-template-choice';
import { describeSendTime } from '../sending/describe-send-time';
import { NoticeTextFields } from '../sending/notice-text-fields';
import { useAudience } from '../sending/use-audience';
import { useNoticeSender } from '../sending/use-notice-sender';
import { useOpeningKey } from '../sending/use-opening-key';
import { type AnnouncementChannel, useRecentAnnouncementsStore } from './recent-announcements';

export interface ComposeAnnouncementDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Null for a person who is no member: the member app is only for members. */
  memberId: string | null;
  userId: string;
  displayName: string;
  phone: string | null;
  /** The person has the member app linked. */
  canSendToNubo: boolean;
  /** A factory id, such as "seed-cumpleanos", or a row id. */
  initialTemplateId?: string | null;
  /** The name of a lent item. Without it, the person's loans are offered. */
  articulo?: string | null;
  /** The caller is still looking up the link or the phone. */
  destinatarioPendiente?: boolean;
  /** The caller could not look up the link, as without a connection. */
  vinculoDesconocido?: boolean;
  /** Shown after the name. */
  contexto?: string | null;
  /** The right to send through the member app; by default "members:update". */
  envioNuboAccess?: AccessKey;
}

export function ComposeAnnouncementDialog(props: ComposeAnnouncementDialogProps) {
  const opening = useOpeningKey(props.open);
  return (
    <GuardedDialog open={props.open} onOpenChange={props.onOpenChange}>
      <DialogContent size="wide" className={FORM_DIALOG_CLASS}>
        <ComposeForm key={opening} {...props} />
      </DialogContent>
    </GuardedDialog>
  );
}

function ComposeForm(props: ComposeAnnouncementDialogProps) {
  const { open, memberId, userId, displayName, contexto, envioNuboAccess } = props;
  const close = () => props.onOpenChange(false);
  const choice = useTemplateChoice(userId, props.initialTemplateId);
  const placeholders = usePlaceholderValues(userId, displayName, props.articulo);
  const { draft } = choice;
  const { values } = placeholders;
  const text = { title: fillPlaceholders(draft.title, values), body: fillPlaceholders(draft.body, values) };
  useDialogEdits({ ...draft, ...placeholders.typed });
  const unresolved = describeUnresolved(text.title, text.body);
  const { guard, send, isSending } = useNoticeSender('member', text, close);
  const mayUseApp = usePermissionGuard(
    envioNuboAccess ? { access: envioNuboAccess } : { module: 'members', permissionLevel: 'update' },
  ).hasAccess;

  const isAppEnabled = announcementFeatureFlags.GYM_ANNOUNCEMENTS;
  // A failed check counts as a free quota. "Ver como" would refuse it with a toast, though the user did nothing.
  const { audience } = useAudience(isAppEnabled && memberId && !isPreviewActive() ? [userId] : []);
  const facts: ChannelFacts = {
    name: values.nombre || displayName,
    phone: usableContact(props.phone),
    isAppEnabled,
    mayUseApp,
    isLinked: props.canSendToNubo,
    isLinkUnknown: Boolean(props.vinculoDesconocido),
    isPending: Boolean(props.destinatarioPendiente),
    isQuotaUsedUp: Boolean(audience?.skipped.QUOTA_EXHAUSTED),
    quotaFrees: describeSendTime(audience?.quotaResetsAt, useGymTimeZone()),
    guard,
  };
  const { phone, isLinked, isPending, isQuotaUsedUp } = facts;

  const [chosenChannel, setChosenChannel] = useState<AnnouncementChannel>();
  const bestChannel = phone && !(isAppEnabled && isLinked) ? 'whatsapp' : 'nubo';
  const defaultChannel = useDecidedOnce(isPending ? undefined : bestChannel);
  const channel = chosenChannel ?? defaultChannel ?? 'nubo';

  // Without the right to the member app, WhatsApp has the only button.
  const mainChannel = mayUseApp ? channel : 'whatsapp';

  const textCheck = guardAnnouncementText(text.title, text.body);
  const isReady = textCheck.ok && !unresolved;
  const canUseWhatsApp = isReady && phone !== null && !isSending;
  const canUseApp = isReady && guard.ok && isAppEnabled && isLinked && !isQuotaUsedUp && memberId !== null;

  function sendBy(way: AnnouncementChannel) {
    // It is still on screen while it fades out.
    if (!open) return;
    if (way === 'nubo') {
      if (mayUseApp && canUseApp) send([userId]);
    } else if (canUseWhatsApp && openWhatsApp(phone, whatsappText(text))) {
      useRecentAnnouncementsStore.getState().record({ userId, sentAt: new Date().toISOString(), channel: way });
      close();
    }
  }

  function submit(event: SubmitEvent) {
    event.preventDefault();
    sendBy(mainChannel);
  }

  /** The main channel has the filled button, and is what Enter uses. */
  const buttonOf = (way: AnnouncementChannel) =>
    way === mainChannel ? ({ type: 'submit' } as const) : ({ variant: 'neutral', onClick: () => sendBy(way) } as const);

  return (
    <form noValidate onSubmit={submit} className="flex min-h-0 flex-col">
      <FormDialogHeader
        title="Escribir aviso"
        description={contexto ? `Para ${displayName} · ${contexto}` : `Para ${displayName}`}
      />
      <FormDialogBody className="gap-x-6 sm:grid-cols-[minmax(0,1fr)_300px]">
        <div className="grid grid-cols-7 content-start gap-x-3">
          <TemplatePicker {...choice} />
          <NoticeTextFields
            text={draft}
            measured={text}
            onChange={choice.edit}
            titleProps={{ placeholder: 'Tienes equipo por devolver', autoFocus: true, readOnly: isSending }}
            bodyProps={{ placeholder: 'Hola {{nombre}}, …', rows: 4, readOnly: isSending }}
          />
          <PlaceholderFields text={`${draft.title}\n${draft.body}`} inputs={placeholders} />
          <ErrorLine className="col-span-full mb-2">
            {unresolved && `Falta resolver: ${unresolved}. El aviso no se envía con los datos entre llaves visibles.`}
          </ErrorLine>
        </div>
        <ChannelPanel channel={channel} onChannelChange={setChosenChannel} text={text} facts={facts} />
      </FormDialogBody>
      <DialogFooter hint={!textCheck.ok && textCheck.message}>
        <DialogCancel />
        <Button
          {...buttonOf('whatsapp')}
          icon={<MessageCircle aria-hidden />}
          disabled={!canUseWhatsApp}
          disabledReason={!phone && !isPending && 'El socio no tiene teléfono registrado'}
        >
          WhatsApp
        </Button>
        {mayUseApp && (
          <Button
            {...buttonOf('nubo')}
            icon={<Send aria-hidden />}
            isLoading={isSending}
            disabled={!canUseApp}
            disabledReason={nuboBlocker(facts)}
          >
            {isSending ? 'Enviando…' : 'Enviar por Nubo'}
          </Button>
        )}
      </DialogFooter>
    </form>
  );
}
