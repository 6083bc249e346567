/** Specialists and what they offer, as the replica has them. Only the server changes them. */
import { useMemo } from 'react';
import { mapRead, type Read } from '@/common/async/read';
import { personFullName } from '@/common/people/person-name';
import { camelizeRow, parseJsonList } from '@/common/powersync/rows';
import type { QueryKey } from '@/common/query-keys';
import { branchNameSql } from '@/common/replica/branch-name-sql';
import { readRow, readRows } from '@/common/replica/read-rows';
import { useRecord, useRows } from '@/common/replica/use-rows';
import type { AppointmentConfig } from '@/common/rules/appointments/booking-rules';
import { normalizeWorkingHours, type WorkingHours } from '@/common/rules/appointments/working-hours';
import { SPECIALTY_TYPE_LABELS } from '@/common/rules/classes/type-labels';
import { useServerAction } from '@/common/server/use-server-action';
import { useGymContext } from '@/common/session/use-gym-context';
import { sqlSpanishOrder } from '@/common/text/collation';
import { matchesSearch } from '@/common/text/search';
import type { SqlRow, SqlStatement, SqlValue } from '@main/bridge/types/db.types';
import { SPECIALTY_TYPES, type SpecialtyType } from '@main/powersync/tables/enums';
import { type SpecialistStatus, specialistsService } from '../specialists-service';

/**
 * Absence is written as null here; the row mapper turns empty text into null only where it uses
 * `textOrNull`.
 */
type Text = string | null;

export interface Specialist {
  id: string;
  userId: string;
  firstName: string;
  lastName: string;
  fullName: string;
  specialty: string;
  specialtyType: SpecialtyType;
  license: Text;
  experience: number | null;
  education: Text;
  bio: Text;
  workEmail: Text;
  workPhone: Text;
  /**
   * Undefined when the column is null or empty; otherwise the stored text goes through
   * `parseJsonList`.
   */
  certifications?: string[];
  workingHours: WorkingHours;
  /** Minutes between the starts on offer. */
  slotDuration: number;
  /**
   * 30, 45 and 60 when the stored text doesn't parse to a list. A stored empty list stays empty.
   */
  allowedDurations: number[];
  appointmentConfig?: AppointmentConfig;
  /**
   * Their own photo, else the picture of the account, which only the statement with the identity
   * selects by name.
   */
  photo?: string;
  status: SpecialistStatus;
  /** Where they work; null in a gym with one branch. */
  branchName: Text;
  /** Of the account; only `fetchSpecialist` reads it. */
  user: Record<'email' | 'phone' | 'birthDate' | 'gender' | 'address' | 'profilePictureUrl', Text>;
}

export interface SpecialistService {
  id: string;
  specialistId: string;
  name: string;
  description: Text;
  duration: number;
  price: number;
  status: SpecialistStatus;
}

/**
 * The first two narrow the SQL; `search`, `offset` and `limit` are applied in memory to the rows
 * it returns.
 */
export interface SpecialistFilters {
  status?: SpecialistStatus;
  specialtyType?: string;
  search?: string;
  offset?: number;
  limit?: number;
}

export const SPECIALTY_TYPE_OPTIONS = SPECIALTY_TYPES.map((value) => ({ value, label: SPECIALTY_TYPE_LABELS[value] }));
/**
 * `listStatement` doesn't know 'all': it skips only empty values and would look for a type of that
 * name, so `specialtyType` must be left out for it.
 */
export const SPECIALTY_TYPE_FILTER_OPTIONS = [{ value: 'all', label: 'Todos los tipos' }, ...SPECIALTY_TYPE_OPTIONS];

/**
 * The filters are part of the list key as a whole, so each combination has its own entry, even
 * when only `search` or the page differs and the SQL is the same.
 */
const SPECIALIST_QUERY_KEYS = {
  LIST: (gymId: string | null, filters: SpecialistFilters = {}): QueryKey => [
    'specialists',
    'list',
    gymId ?? 'none',
    filters,
  ],
  DETAIL: (id?: string | null): QueryKey => ['specialists', 'detail', id || 'none'],
};

/**
 * The status belongs to the key because one specialist gives different rows for 'ACTIVE' and for
 * 'all'.
 */
const SPECIALIST_SERVICE_QUERY_KEYS = {
  BY_SPECIALIST: (id: string | null | undefined, status: string): QueryKey => [
    'specialist-services',
    'by-specialist',
    id || 'none',
    status,
  ],
};

/**
 * Gives undefined for anything but a non-empty text and for broken JSON, so one bad column can't
 * make the whole row fail. The text `null` still parses to null.
 */
function parsed(json: unknown): unknown {
  try {
    return typeof json === 'string' && json ? JSON.parse(json) : undefined;
  } catch {
    return undefined;
  }
}

/**
 * Empty text becomes null, so that `??` goes on to the next choice, as with the photo.
 */
const textOrNull = (value: unknown): Text => (typeof value === 'string' && value ? value : null);

const DEFAULT_DURATIONS = [30, 45, 60];

/**
 * The join to the account is a left one, so both names are null when no account row matches;
 * `mapSpecialistRow` makes them empty text.
 */
type StoredSpecialist = Omit<Specialist, 'firstName' | 'lastName'> & { firstName: Text; lastName: Text };

/**
 * Takes the account columns out of the row and gathers them in `user`; the rest passes through
 * `stored`, and the fields after the spread replace the raw text of the JSON columns. The
 * statements without the identity don't select those account columns, so there they are undefined
 * and `textOrNull` turns them into null.
 */
export function mapSpecialistRow(row: SqlRow): Specialist {
  const { email, phone, birthDate, gender, address, profilePictureUrl, ...stored } = camelizeRow<
    StoredSpecialist & Specialist['user']
  >(row);
  const durations = parsed(stored.allowedDurations);
  // May be null, whose `typeof` is 'object' too; this is why the result is also compared with null
  // below.
  const config = parsed(stored.appointmentConfig);
  const [firstName, lastName] = [stored.firstName ?? '', stored.lastName ?? ''];
  return {
    ...stored,
    firstName,
    lastName,
    fullName: personFullName({ name: firstName, lastName }),
    workingHours: normalizeWorkingHours(parsed(stored.workingHours)),
    allowedDurations: Array.isArray(durations) ? durations : DEFAULT_DURATIONS,
    appointmentConfig: typeof config === 'object' && config !== null ? config : undefined,
    certifications: stored.certifications ? parseJsonList<string>(stored.certifications) : undefined,
    photo: textOrNull(stored.photo) ?? textOrNull(profilePictureUrl) ?? undefined,
    user: {
      email: textOrNull(email),
      phone: textOrNull(phone),
      birthDate: textOrNull(birthDate),
      gender: textOrNull(gender),
      address: textOrNull(address),
      profilePictureUrl: textOrNull(profilePictureUrl),
    },
  };
}

/**
 * A null duration or price becomes 0, and a number stored as text becomes a number.
 */
const toService = (row: SqlRow): SpecialistService => {
  const service = camelizeRow<SpecialistService>(row);
  return { ...service, duration: Number(service.duration ?? 0), price: Number(service.price ?? 0) };
};

/**
 * The conditions go into the SQL as they are, so they must be fixed text with `?` for each value.
 * `more` follows the last column directly and has to begin with a comma. Deleted specialists are
 * left out whatever the conditions.
 */
const specialistsSql = (conditions: readonly string[], more = '') =>
  `SELECT s.*, u.name AS first_name, u.last_name AS last_name,
     ${branchNameSql('s.branch_id')} AS branch_name${more}
   FROM "SPECIALISTS" s LEFT JOIN "USERS" u ON u.id = s.user_id
   WHERE ${['s.deleted_at IS NULL', ...conditions].join(' AND ')}`;

const BY_ID = ['s.id = ?'];

const WITH_IDENTITY_SQL = `${specialistsSql(
  BY_ID,
  ', u.email, u.phone, u.birth_date, u.gender, u.address, u.profile_picture_url',
)} LIMIT 1`;

/** With the identity of the account; null when there is none. A failed read throws. */
export async function fetchSpecialist(id: string): Promise<Specialist | null> {
  const row = await readRow(WITH_IDENTITY_SQL, [id]);
  return row && mapSpecialistRow(row);
}

/**
 * With status 'ACTIVE' and no type, the only added condition is `s.status = ?` and the params are
 * ['ACTIVE'].
 */
function listStatement({ status, specialtyType }: SpecialistFilters): SqlStatement {
  const equal: [string, string | undefined][] = [
    ['s.status', status],
    ['s.specialty_type', specialtyType],
  ];
  // Conditions and params both come from this one list, so each `?` meets its own value. Empty
  // text counts as not given.
  const given = equal.filter(([, value]) => value);
  const sql = specialistsSql(given.map(([column]) => `${column} = ?`));
  return {
    sql: `${sql} ORDER BY ${sqlSpanishOrder('u.name', 'u.last_name')}`,
    params: given.map(([, value]) => value!),
  };
}

/**
 * Searches first and cuts the page afterwards, so `offset` counts matches: 20 with a limit of 10
 * gives matches 21 to 30. Without a limit, the slice runs to the end.
 */
function inMemory(all: readonly Specialist[], { search = '', offset = 0, limit = Infinity }: SpecialistFilters) {
  return all
    .filter(({ fullName, specialty }) => matchesSearch([fullName, specialty], search))
    .slice(offset, offset + limit);
}

/** By first name, then last name. */
export function useSpecialists(filters: SpecialistFilters = {}): Read<Specialist[]> {
  const { gymId } = useGymContext();
  const { sql, params } = listStatement(filters);
  const key = SPECIALIST_QUERY_KEYS.LIST(gymId, filters);
  // Nothing is read until the gym is known.
  const read = useRows(key, sql, params, { transform: mapSpecialistRow, enabled: gymId !== null });
  const { search, offset, limit } = filters;
  // Depends on the three values and not on `filters`, since a caller may pass a new object at each
  // render and the list would be worked out again each time.
  return useMemo(() => mapRead(read, (all) => inMemory(all, { search, offset, limit })), [read, search, offset, limit]);
}

/** `data` is null when there is no such specialist. */
export const useSpecialist = (id: string | null | undefined): Read<Specialist | null> =>
  useRecord(SPECIALIST_QUERY_KEYS.DETAIL(id), `${specialistsSql(BY_ID)} LIMIT 1`, [id || null], {
    transform: mapSpecialistRow,
    enabled: Boolean(id),
  });

type ServiceStatus = SpecialistStatus | 'all';

/**
 * The unary `+` keeps SQLite from using an index on that column, which leaves `specialist_id` as
 * the term to search by. The second `?` exists only when a status is asked for, and the params
 * follow the same test.
 */
function servicesStatement(specialistId: string, status: ServiceStatus): SqlStatement & { params: SqlValue[] } {
  const isAll = status === 'all';
  return {
    sql: `SELECT * FROM "SPECIALIST_SERVICES" WHERE specialist_id = ? AND +deleted_at IS NULL
      ${isAll ? '' : 'AND +status = ?'} ORDER BY ${sqlSpanishOrder('name')}`,
    params: isAll ? [specialistId] : [specialistId, status],
  };
}

/** A failed read throws. */
export async function fetchSpecialistServices(
  specialistId: string,
  status: ServiceStatus = 'ACTIVE',
): Promise<SpecialistService[]> {
  const { sql, params } = servicesStatement(specialistId, status);
  return (await readRows(sql, params)).map(toService);
}

export function useSpecialistServices(
  specialistId: string | null | undefined,
  status: ServiceStatus = 'ACTIVE',
): Read<SpecialistService[]> {
  // A hook can't be skipped, so the statement is built even without an id; `enabled` then keeps it
  // from being read.
  const { sql, params } = servicesStatement(specialistId ?? '', status);
  return useRows(SPECIALIST_SERVICE_QUERY_KEYS.BY_SPECIALIST(specialistId, status), sql, params, {
    transform: toService,
    enabled: Boolean(specialistId),
  });
}

export const useDeleteSpecialist = () =>
  useServerAction({
    send: specialistsService.delete,
    failure: 'Error al eliminar especialista',
    mayHaveHappened: 'el especialista sí se haya eliminado',
  });
