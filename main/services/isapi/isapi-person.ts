/** A person as a terminal keeps it. */

/** Local wall times, "yyyy-MM-ddTHH:mm:ss". With `enable` false the terminal admits at any time. */
interface IsapiValidity {
  enable: boolean;
  beginTime: string;
  endTime: string;
  /** Only in answers: the terminal refuses a window that is sent with it. */
  timeType?: string;
}

export interface IsapiPerson {
  employeeNo: string;
  name: string;
  userType?: string;
  Valid?: IsapiValidity;
  doorRight?: string;
  RightPlan?: { doorNo: number; planTemplateNo: string }[];
  /** Fingerprints and faces that the terminal holds for the person; only in answers. */
  numOfFP?: number;
  numOfFace?: number;
}

/** Fingerprints and faces: either opens the door. */
export const biometricsOf = ({ numOfFP = 0, numOfFace = 0 }: IsapiPerson): number => numOfFP + numOfFace;

/** What a terminal takes. It refuses the whole person for one character more. */
export const PERSON_NAME_MAX = 64;

/** Some firmware answers numbers as numbers, or pads them with blanks. */
export const employeeNoText = (employeeNo: string | number): string => String(employeeNo).trim();

export function validatePersonPayload({ employeeNo, name, Valid }: IsapiPerson): void {
  if (!employeeNo || employeeNo.length > 32) throw new Error('employeeNo inválido (max 32 chars)');
  if (!name || name.length > PERSON_NAME_MAX) throw new Error(`Nombre inválido (max ${PERSON_NAME_MAX} chars)`);
  if (!Valid?.beginTime || !Valid.endTime) throw new Error('Fechas de vigencia requeridas');
}
