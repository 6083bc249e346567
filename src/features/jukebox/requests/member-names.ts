/** Who proposed a song: the server knows members by their id alone, their names are in the replica. */
import { useMemo } from 'react';
import { joinUserSql, USER_FULL_NAME_SQL } from '@/common/people/user-columns';
import { useRows } from '@/common/replica/use-rows';
import { placeholders } from '@/common/text/sql-lists';
import type { JukeboxRequest } from '../client/jukebox-records';

interface MemberName {
  id: string;
  memberNumber: string | null;
  name: string | null;
}

export interface MemberNames {
  members: ReadonlyMap<string, MemberName>;
  /** Only then is a member who isn't among them not at this gym. */
  isRead: boolean;
}

type Authored = Pick<JukeboxRequest, 'author'>;

export function useMemberNames(ids: readonly (string | undefined)[]): MemberNames {
  const wanted = [...new Set(ids)].filter((id) => id !== undefined).toSorted();
  const { data, error, isFetching } = useRows<MemberName>(
    ['jukebox', 'members', ...wanted],
    `SELECT m.id, m.member_number, ${USER_FULL_NAME_SQL} AS name FROM members m ${joinUserSql('m')}
     WHERE m.id IN (${placeholders(wanted)}) AND +m.deleted_at IS NULL`,
    wanted,
    // A reviewed request takes its author along: the others keep their names meanwhile.
    { enabled: wanted.length > 0, keepPrevious: true },
  );
  const members = useMemo(() => new Map(data?.map((member) => [member.id, member])), [data]);
  return { members, isRead: !error && !isFetching };
}

export const authorIdsOf = (requests: readonly Authored[] | undefined) =>
  (requests ?? []).map(({ author }) => author?.externalMemberId);

export const authorNameOf = ({ author }: Authored, members: MemberNames['members']): string | null =>
  members.get(author?.externalMemberId ?? '')?.name ?? null;

/** "la propuso Ana Ruiz (socio #00012)" */
export function authorText({ author }: Authored, { members, isRead }: MemberNames): string {
  const id = author?.externalMemberId;
  if (!id) return 'la propuso un socio cuya cuenta de Nubo ya no está activa';
  const member = members.get(id);
  if (!member) return isRead ? 'la propuso un socio que no está en el registro de Desk' : 'la propuso un socio';
  const number = member.memberNumber ? ` (socio #${member.memberNumber})` : '';
  return `la propuso ${member.name || 'un socio'}${number}`;
}
