/** Writes a notice to a member from one of reception's lists. */
import type { AccessKey } from '@/common/access/access-tree';
import { toast } from '@/common/ui/feedback/toast';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { ComposeAnnouncementDialog } from '@/features/people/notices/public/compose-announcement-dialog';
import { useNuboLinkStatusQuery } from '@/features/people/nubo-link/public/nubo-link';
import type { NoticeSeed } from './notice-texts';

/**
 * Unlike Listed, userId can't be null here: writeTo only fills a Recipient once it has found an
 * account.
 */
interface Recipient extends NoticeSeed {
  memberId: string;
  userId: string;
  displayName: string;
  phone: string | null;
}

interface MemberNoticeDialogProps extends Recipient {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** The right to send through the member app. */
  envioNuboAccess: AccessKey;
}

/**
 * Takes templateId out under the name that the compose dialog expects and hands on the rest as it
 * came. The Nubo channel is offered only when the link is active and also names a partner; without
 * data yet, it is not offered.
 */
function MemberNoticeDialog({ templateId, ...props }: MemberNoticeDialogProps) {
  // The member's id goes to the query only while the dialog is open; a closed one passes null.
  const link = useNuboLinkStatusQuery({ memberId: props.open ? props.memberId : null });
  return (
    <ComposeAnnouncementDialog
      {...props}
      initialTemplateId={templateId}
      canSendToNubo={link.data?.status === 'active' && Boolean(link.data.partnerName)}
      destinatarioPendiente={link.isLoading}
      vinculoDesconocido={link.isLoadingError}
    />
  );
}

interface Listed {
  memberId: string;
  userId: string | null;
  name: string;
  phone: string;
}

export type WriteTo = (member: Listed, seed: NoticeSeed) => void;

/** The dialog to render, and what opens it for a member of the list. */
export function useMemberNotice(envioNuboAccess: AccessKey) {
  const { subject, key, show, dialog } = useDialogFor<Recipient>();
  // Opens nothing for a member without an account and shows an error instead. An empty phone
  // becomes null, so '' never stands for a number in the dialog.
  const writeTo: WriteTo = ({ memberId, userId, name, phone }, seed) => {
    if (userId) show({ memberId, userId, displayName: name, phone: phone || null, ...seed });
    else toast.error('Este socio no tiene una cuenta de usuario: no se le puede avisar desde aquí.');
  };
  return {
    writeTo,
    noticeDialog: subject && (
      <MemberNoticeDialog key={key} {...subject} {...dialog} envioNuboAccess={envioNuboAccess} />
    ),
  };
}
