/** The two ways in which the profile tabs save. */
import { useLocalWrite } from '@/common/replica/use-local-write';
import { useServerAction } from '@/common/server/use-server-action';
import { membersLocalWriter } from '@/features/members/records/public/members-local-writer';
import { explainUnknownMember, membersWritesService } from '@/features/members/records/public/members-writes-service';
import type { ChangesOf } from '@main/powersync/tables/define-table';
import type { members } from '@main/powersync/tables/members.tables';

/** The member's own columns; it works offline. */
export const useUpdateMemberLocal = (memberId: string, failure: string) =>
  useLocalWrite({
    write: (changes: ChangesOf<typeof members>) => membersLocalWriter.update(memberId, changes),
    failure,
  });

/** The person's, whom other records share: the server decides. */
export const useUpdatePersonalData = (memberId: string) =>
  useServerAction({
    send: (changes: Record<string, string | null>) => membersWritesService.updatePerson(memberId, changes),
    failure: 'Error al actualizar los datos personales',
    mayHaveHappened: 'los datos sí se hayan guardado',
    explain: explainUnknownMember,
  });
