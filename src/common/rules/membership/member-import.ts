/** What a row of an imported roster may hold. The desk checks it before sending, and the server again. */

import type { PaymentMethod } from '@main/powersync/tables/enums';
import type { DayString } from '../../days/calendar-days';
import type { Pesos } from '../../money/cents';

/** Of one request. */
export const IMPORT_BATCH_ROWS = 10;
/** Of one request before the import, which only asks whom the gym knows. */
export const PROBE_PART_ROWS = 1000;

/** In characters: the name, the e-mail and the reason of a discount. */
export const SHORT_TEXT_LIMIT = 500;
/** The address and the comments. */
export const LONG_TEXT_LIMIT = 5000;

/** With the country code, if written. */
export const MEMBER_PHONE_PATTERN = /^\d{10,15}$/;

export const MEMBER_EMAIL_PATTERN =
  /^(?!\.)(?!.*\.\.)[a-z\d.!#$%&'*+/=?^_`{|}~-]+(?<!\.)@(?:[a-z\d](?:[a-z\d-]{0,61}[a-z\d])?\.)+[a-z]{2,}$/i;

/** A row as the server is asked about it before the import. Faulty rows are asked about too. */
export interface MemberProbeRow {
  rowNumber: number;
  email?: string | undefined;
  firstName: string;
  lastName?: string | undefined;
  phone?: string | undefined;
  joinDate: string;
}

export interface MemberReference {
  memberNumber?: string | null;
  nombre?: string | null;
  /** Removed from the gym. */
  deBaja?: boolean;
}

/** Why a row that was imported before, or whose person is known otherwise, is left as it is. */
export type SkipReason =
  | 'already-imported'
  | 'has-membership'
  | 'membership-removed'
  | 'member-removed'
  | 'already-member'
  | 'account-removed'
  | 'alive-without-account';

/** What the server knows about the person of a row. */
export interface RowClassification {
  /**
   * "correo-de-otro": the e-mail is that of a member with another name. "desconocida": the row wasn't compared. Any other
   * text means that there is nothing to say.
   */
  estado:
    | 'importada'
    | 'socio'
    | 'correo-de-otro'
    | 'usuario'
    | 'cuenta-eliminada'
    | 'posible-duplicado'
    | 'desconocida'
    | (string & {});
  socio?: MemberReference | null;
  /** An earlier import created the member without the membership, which this one adds. */
  seCompletara?: boolean;
  /** Why a row that was imported before will be skipped. */
  motivoDeOmision?: SkipReason | (string & {}) | null;
  /** Another member with the same phone. */
  telefonoDe?: MemberReference | null;
  /** Another member with the same name. */
  nombreDe?: MemberReference | null;
}

/** A member and the membership that they bring from the earlier system. */
export interface MemberRowToImport {
  rowNumber: number;
  firstName: string;
  lastName?: string | undefined;
  email?: string | undefined;
  phone?: string | undefined;
  address?: string | undefined;
  joinDate: DayString;
  membershipId: string;
  membershipExpirationDate: DayString;
  discountReason?: string | undefined;
  discountAmount?: Pesos | undefined;
  paymentMethod: PaymentMethod;
  comentarios?: string | undefined;
  notes: string;
}

export interface ImportedRow {
  rowNumber: number;
  /** Any other text than these three: the row failed. */
  outcome: 'imported' | 'completed' | 'skipped' | (string & {});
  skipReason?: SkipReason | (string & {}) | null;
  memberId?: string | null;
  memberNumber?: string | null;
  error?: string | null;
}
