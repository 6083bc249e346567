/** Who the member is and how to reach them. */
import { type LucideIcon, Mail, MapPin, MessageCircle, Phone } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { openWhatsApp } from '@/common/links/outside-links';
import { MemberAvatar } from '@/common/people/member-avatar';
import { Button } from '@/common/ui/controls/button';
import { Card, CardContent } from '@/common/ui/display/card';
import { toast } from '@/common/ui/feedback/toast';
import { MemberPhotoActions } from '@/features/members/photo/public/member-photo-actions';
import {
  memberAddress,
  memberContact,
  memberDisplayName,
  memberInitials,
  type MemberRecord,
} from '@/features/members/records/public/member-record';
import { InviteToNuboButton } from '@/features/people/notices/public/invite-to-nubo-button';
import { useNuboLinkStatusQuery } from '@/features/people/nubo-link/public/nubo-link';
import {
  NuboLinkBadge,
  NuboLinkRefreshButton,
  NuboUnlinkButton,
} from '@/features/people/nubo-link/public/nubo-link-controls';

/**
 * The text that stands for an absent value in what `memberContact` and `memberAddress` return. It
 * is compared literally, so it has to match theirs: with another text the missing labels would not
 * appear and the contact button would try to open a chat with it.
 */
const MISSING = 'N/A';

/**
 * Gathers the photo, the Nubo link and the contact data. Changing the photo needs the edit access,
 * while inviting and unlinking need the Nubo one; the badge, its refresh button and the contact
 * button stand outside both guards.
 */
export function ProfileCard({ member }: { member: MemberRecord }) {
  const { id, userProfilePictureUrl: photo } = member;
  // Read once and handed to the badge and to the refresh, invite and unlink buttons, so that they
  // all go by the same status. It can be undefined while the query has no data, and they receive
  // it as it is.
  const link = useNuboLinkStatusQuery({ memberId: id }).data;
  const name = memberDisplayName(member);
  const { email, phone } = memberContact(member);
  // The button stays enabled without a phone and explains itself with a toast. With one, the chat
  // opens with no text prepared.
  const contact = () =>
    phone === MISSING ? toast.error('No hay número de teléfono disponible') : openWhatsApp(phone, '');
  // The row of the link badge carries `empty:hidden`: when neither of its two children renders
  // anything, the row goes away and leaves no extra gap in the column.
  return (
    <Card aria-label="Perfil">
      <CardContent className="gap-3">
        <div className="flex flex-col items-center gap-1">
          <MemberAvatar foto={photo} nombre={name} iniciales={memberInitials(member)} className="size-20 text-2xl" />
          <PermissionGuard access="members.detail.edit">
            <MemberPhotoActions memberId={id} foto={photo} />
          </PermissionGuard>
        </div>
        <div className="flex items-center justify-center gap-1 empty:hidden">
          <NuboLinkBadge status={link} />
          <NuboLinkRefreshButton memberId={id} status={link} />
        </div>
        <ul className="flex flex-col gap-2">
          <ContactLine Icon={Mail} value={email} missing="Sin correo" />
          <ContactLine Icon={Phone} value={phone} missing="Sin teléfono" />
          <ContactLine Icon={MapPin} value={memberAddress(member)} missing="Sin dirección" />
        </ul>
        <div className="flex flex-col gap-2">
          <Button variant="neutral" icon={<MessageCircle aria-hidden />} onClick={contact}>
            Contactar
          </Button>
          <PermissionGuard access="members.detail.nubo">
            <InviteToNuboButton memberId={id} memberDisplayName={name} memberEmail={member.userEmail} status={link} />
            <NuboUnlinkButton memberId={id} memberDisplayName={name} status={link} />
          </PermissionGuard>
        </div>
      </CardContent>
    </Card>
  );
}

/**
 * Shows the line even without a value, with its own words in italics instead of the bare "N/A".
 * `wrap-anywhere` lets a long address or email break inside the narrow card.
 */
const ContactLine = ({ Icon, value, missing }: { Icon: LucideIcon; value: string; missing: string }) => (
  <li className="flex gap-2.5">
    <Icon aria-hidden className="mt-0.5 size-4 shrink-0 text-secondary" />
    {value === MISSING ? <i className="text-secondary">{missing}</i> : <span className="wrap-anywhere">{value}</span>}
  </li>
);
