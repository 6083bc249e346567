/** Whom the sale is for: found while typing, or registered on the spot. */
import { useState } from 'react';
import { personFullName } from '@/common/people/person-name';
import {
  type QuickUser,
  QuickUserRegistrationDialog,
} from '@/features/members/registration/public/quick-user-registration-dialog';
import { searchedPerson } from '@/features/members/registration/public/registered-person';
import {
  type EmployeeDetection,
  type SelectedPerson,
  UserAutocomplete,
} from '@/features/people/picker/public/user-autocomplete';
import { personOf } from './client';

interface ClientFieldProps {
  value: SelectedPerson | null;
  onChange: (person: SelectedPerson | null) => void;
  onEmployeeDetected?: (detection: EmployeeDetection) => void;
  disabled: boolean;
  placeholder: string;
  /** Whoever is registered here is a client, and no member yet. */
  mustBeMember: boolean;
}

const clientOf = (user: QuickUser): SelectedPerson => ({
  ...personOf(user.id, user.memberId, personFullName(user)),
  ...(user.email && { email: user.email }),
  ...(user.phone && { phone: user.phone }),
});

export function ClientField({ mustBeMember, onChange, ...field }: ClientFieldProps) {
  const [isRegistering, setIsRegistering] = useState(false);
  const [searched, setSearched] = useState('');
  const register = (text: string) => {
    setSearched(text);
    setIsRegistering(true);
  };
  return (
    <>
      <UserAutocomplete {...field} onChange={onChange} {...(!mustBeMember && { onCreateNew: register })} />
      <QuickUserRegistrationDialog
        open={isRegistering}
        onOpenChange={setIsRegistering}
        onUserCreated={(user) => onChange(clientOf(user))}
        defaultValues={searchedPerson(searched)}
      />
    </>
  );
}
