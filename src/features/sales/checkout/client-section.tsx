/** The cart's client, and whether the sale needs one. */
import { memo, type Ref, useState } from 'react';
import { Badge } from '@/common/ui/display/badge';
import { MemberHoldsAlert, useMemberHolds } from '@/features/members/records/public/member-holds';
import {
  EmployeeBadge,
  type EmployeeDetection,
  type SelectedPerson,
} from '@/features/people/picker/public/user-autocomplete';
import { ClientField } from './client-field';

interface ClientSectionProps {
  client: SelectedPerson | null;
  isEmployee: boolean;
  isMembership: boolean;
  /** A locker in the cart has no client of its own. */
  isLocker: boolean;
  disabled: boolean;
  onEmployeeDetected: (detection: EmployeeDetection) => void;
  onChange: (client: SelectedPerson | null) => void;
  /** Enter on the chosen client. */
  onDone: () => void;
  ref: Ref<HTMLElement>;
}

/** Memoized: its search field is the costliest part of the cart to render, and a scan doesn't change it. */
export const ClientSection = memo(function ClientSection(props: ClientSectionProps) {
  const { client, isEmployee, isMembership, isLocker, disabled, onChange, onEmployeeDetected, onDone, ref } = props;
  const present = useMemberHolds(client?.memberId);
  const [holds, setHolds] = useState(present);
  // The sale being charged is no earlier purchase, though it is recorded before the charge ends.
  if (!disabled && holds !== present) setHolds(present);
  const isRequired = isMembership || isLocker;
  const missing = isLocker
    ? `Cliente requerido para ${isMembership ? 'membresía y casillero' : 'renta de casillero'}`
    : 'Socio requerido para membresía';
  const placeholder = isLocker
    ? 'Selecciona cliente para casillero...'
    : isMembership
      ? 'Selecciona socio para membresía...'
      : 'Buscar cliente...';
  return (
    <section
      ref={ref}
      onKeyDownCapture={(event) => {
        if (event.key !== 'Enter' || event.repeat || (event.target as Element).role !== 'group') return;
        // Ahead of the picker, which would go on to the first quantity.
        event.preventDefault();
        onDone();
      }}
      className="flex flex-col gap-1 border-b border-line px-4 pb-2"
    >
      <h3 className="flex h-5 items-center gap-1.5 text-sm font-medium">
        Cliente
        {isRequired ? (
          <span className="text-danger">*</span>
        ) : (
          <span className="font-normal text-secondary">(opcional)</span>
        )}
        {isEmployee && <EmployeeBadge />}
        {isMembership && <Badge color="purple">Membresía</Badge>}
      </h3>
      <ClientField
        value={client}
        onChange={onChange}
        onEmployeeDetected={onEmployeeDetected}
        disabled={disabled}
        placeholder={placeholder}
        mustBeMember={isMembership}
      />
      <MemberHoldsAlert member={holds} buysMembership={isMembership} />
      {isRequired && !client && <p className="text-sm text-danger">{missing}</p>}
    </section>
  );
});
