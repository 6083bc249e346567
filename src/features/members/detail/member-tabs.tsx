/** The main column of the member's page. */
import { CreditCard, Dumbbell, FileText, HeartPulse, ShieldAlert, User } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { ReactivateMemberDialog, SuspendMemberDialog } from '@/features/members/actions/public/member-action-dialogs';
import { useMemberActions } from '@/features/members/actions/public/use-member-actions';
import type { FirmasDelSocio } from '@/features/members/documents/public/member-document-states';
import { MemberDocumentsCard } from '@/features/members/documents/public/member-documents-card';
import { memberDisplayName, type MemberRecord } from '@/features/members/records/public/member-record';
import { MemberAccountTab } from './account/member-account-tab';
import { EmergencyContactTab } from './profile/emergency-contact-tab';
import { FitnessGoalsTab } from './profile/fitness-goals-tab';
import { HealthDataTab } from './profile/health-data-tab';
import { PersonalDataTab } from './profile/personal-data-tab';

/**
 * `as const` keeps the keys as literal types, from which the type of `contents` is built: a tab
 * added here doesn't compile until it has its content. Each `access` is what `useVisibleTabs` has
 * to go by when it picks the tabs for the current user.
 */
const DETAIL_TABS = [
  { key: 'cuenta', label: 'Cuenta', icon: CreditCard, access: 'members.detail.account' },
  { key: 'datos-personales', label: 'Personal', icon: User, access: 'members.detail.personal' },
  { key: 'objetivo-fitness', label: 'Fitness', icon: Dumbbell, access: 'members.detail.fitness' },
  { key: 'contactos-emergencia', label: 'Emergencia', icon: ShieldAlert, access: 'members.detail.emergency' },
  { key: 'salud', label: 'Salud', icon: HeartPulse, access: 'members.detail.health' },
  { key: 'documentos', label: 'Documentos', icon: FileText, access: 'members.detail.documents' },
] as const;

/**
 * These values go unchanged to `handleMenuAction`, so they must be actions that it accepts.
 */
type AccountChange = 'suspend' | 'reactivate';

interface MemberTabsProps {
  member: MemberRecord;
  periodStart: string | null;
  documents: FirmasDelSocio;
}

/**
 * Joins the tabs the user may see with their contents, and holds the two account dialogs outside
 * the tabs. The account tab only asks for a change; it is carried out when the matching dialog
 * confirms.
 */
export function MemberTabs({ member, periodStart, documents }: MemberTabsProps) {
  const { tabs } = useVisibleTabs(DETAIL_TABS);
  const { handleMenuAction } = useMemberActions();
  // One state serves both dialogs, so they can't both be open: asking for one replaces the other.
  // Null means that nothing is asked.
  const [asked, setAsked] = useState<AccountChange | null>(null);
  // The dialog whose change was asked gets the member and the other gets null. After
  // `setAsked('suspend')` the suspend dialog has the member and the reactivate dialog has none.
  const dialogFor = (change: AccountChange) => ({
    member: asked === change ? member : null,
    // The argument is ignored because a dialog is opened only through `setAsked` in the account
    // tab's callbacks. Whatever change a dialog reports here ends the request.
    onOpenChange: () => setAsked(null),
    // `void` drops the promise, so nothing here waits for the action or handles its result.
    onConfirm: () => void handleMenuAction(change, member),
  });

  // Kept apart from the other contents because its keys serve twice: they are spread into
  // `contents`, and `tab.key in profile` decides which tabs stay mounted. A new tab with a form
  // belongs here; placed directly in `contents` it would not get `keepMounted`.
  const profile = {
    'datos-personales': <PersonalDataTab member={member} />,
    'objetivo-fitness': <FitnessGoalsTab member={member} />,
    'contactos-emergencia': <EmergencyContactTab member={member} />,
    salud: <HealthDataTab member={member} />,
  };
  // Holds an element for every tab, including those the user can't see. Creating an element
  // doesn't render it, so a hidden tab's component doesn't run unless its entry is picked below.
  const contents: Record<(typeof DETAIL_TABS)[number]['key'], ReactNode> = {
    cuenta: (
      <MemberAccountTab
        member={member}
        inicioDelPeriodo={periodStart}
        onSuspend={() => setAsked('suspend')}
        onReactivate={() => setAsked('reactivate')}
      />
    ),
    ...profile,
    documentos: (
      <MemberDocumentsCard
        socio={{ memberId: member.id, nombre: memberDisplayName(member), telefono: member.userPhone || null }}
        documents={documents}
      />
    ),
  };

  return (
    <div className="min-w-0">
      <DynamicTabs
        // Another tab loses nothing that is being typed.
        tabs={tabs.map((tab) => ({ ...tab, content: contents[tab.key], keepMounted: tab.key in profile }))}
        defaultValue="cuenta"
        contentClassName="flex flex-col gap-3 pt-3 pb-0"
      />
      <SuspendMemberDialog {...dialogFor('suspend')} />
      <ReactivateMemberDialog {...dialogFor('reactivate')} />
    </div>
  );
}
