/** Whom the sale is for: found while typing, or registered on the spot. */
import { useState } from 'react';
import { QuickUserRegistrationDialog } from '@/features/members/registration/public/quick-user-registration-dialog';
import { registeredPerson, searchedPerson } from '@/features/members/registration/public/registered-person';
import {
  type EmployeeDetection,
  type SelectedPerson,
  UserAutocomplete,
} from '@/features/people/picker/public/user-autocomplete';

/**
 * Apart from `mustBeMember` and `onChange`, these props go to the autocomplete as they are.
 */
interface ClientFieldProps {
  value: SelectedPerson | null;
  onChange: (person: SelectedPerson | null) => void;
  onEmployeeDetected?: (detection: EmployeeDetection) => void;
  disabled: boolean;
  placeholder: string;
  /** Whoever is registered here is a client, and no member yet. */
  mustBeMember: boolean;
}

/**
 * A person picked from the search and one just registered both reach the parent through
 * `onChange`; the selection itself isn't kept here.
 */
export function ClientField({ mustBeMember, onChange, ...field }: ClientFieldProps) {
  const [isRegistering, setIsRegistering] = useState(false);
  const [searched, setSearched] = useState('');
  // Both updates land in the same render, so the dialog opens with defaults taken from the text
  // just typed.
  const register = (text: string) => {
    setSearched(text);
    setIsRegistering(true);
  };
  // When a member is required, `onCreateNew` is left out altogether, since spreading false adds no
  // prop.
  return (
    <>
      <UserAutocomplete {...field} onChange={onChange} {...(!mustBeMember && { onCreateNew: register })} />
      <QuickUserRegistrationDialog
        open={isRegistering}
        onOpenChange={setIsRegistering}
        onUserCreated={(user) => onChange(registeredPerson(user))}
        defaultValues={searchedPerson(searched)}
      />
    </>
  );
}
