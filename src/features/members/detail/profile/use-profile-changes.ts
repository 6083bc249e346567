/** The two ways in which the profile tabs save. */
import { personFullName } from '@/common/people/person-name';
import { resyncAfterRename } from '@/common/people/terminal-resync';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { useServerAction } from '@/common/server/use-server-action';
import type { MemberRecord } from '@/features/members/records/public/member-record';
import { membersLocalWriter } from '@/features/members/records/public/members-local-writer';
import { explainUnknownMember, membersWritesService } from '@/features/members/records/public/members-writes-service';
import type { ChangesOf } from '@main/powersync/tables/define-table';
import type { members } from '@main/powersync/tables/members.tables';
import type { PersonalForm } from './personal-form';

/** The member's own columns; it works offline. */
export const useUpdateMemberLocal = (memberId: string, failure: string) =>
  useLocalWrite({
    write: (changes: ChangesOf<typeof members>) => membersLocalWriter.update(memberId, changes),
    failure,
  });

/** The person's, whom other records share: the server decides. */
export const useUpdatePersonalData = ({ id, userId }: MemberRecord, stored: PersonalForm) =>
  useServerAction({
    // Holds the changed fields alone, as `personalChangesOf` makes them; null clears one.
    send(changes: Record<string, string | null>) {
      // Taken from the stored values before the request, because the replica will later hold the
      // new name.
      const formerName = personFullName({ name: stored.firstName, lastName: stored.lastName });
      // Started ahead of the request and not awaited, so the save does not wait for the terminals,
      // which are told once the replica has the new name. The test is for the key, not the value:
      // a surname cleared to null is a change of name too. Without a `userId` there is nobody to
      // follow.
      if (userId && ('firstName' in changes || 'lastName' in changes)) void resyncAfterRename(userId, formerName);
      return membersWritesService.updatePerson(id, changes);
    },
    failure: 'Error al actualizar los datos personales',
    mayHaveHappened: 'los datos sí se hayan guardado',
    explain: explainUnknownMember,
  });
