/** What a registration asks beside who the person is, step by step. */
import { FileText, HeartPulse, type LucideIcon, PhoneCall, User } from 'lucide-react';
import type { EmergencyContactRelation, FitnessGoal } from '@/features/members/records/public/member-form-options';
import { ONLY_LETTERS } from '@/features/people/identity/public/identity-rules';

/**
 * No field is ever missing or null: what hasn't been answered is an empty text, an empty list or
 * false.
 */
export interface MemberForm {
  emergencyContactName: string;
  emergencyContactPhone: string;
  emergencyContactRelation: EmergencyContactRelation | '';
  /** As their labels read. */
  healthConditions: string[];
  fitnessGoals: FitnessGoal[];
  previousGymExperience: string;
  medicalClearance: boolean;
}

/**
 * One object shared by whoever starts from it. Replace its lists rather than pushing into them, or
 * the next registration would start with the previous answers.
 */
export const EMPTY_MEMBER_FORM: MemberForm = {
  emergencyContactName: '',
  emergencyContactPhone: '',
  emergencyContactRelation: '',
  healthConditions: [],
  fitnessGoals: [],
  previousGymExperience: '',
  medicalClearance: false,
};

/**
 * As a union of literals it makes the record of steps below demand an entry for each number.
 */
export type StepNumber = 1 | 2 | 3 | 4;

interface RegistrationStep {
  title: string;
  description: string;
  Icon: LucideIcon;
}

export const REGISTRATION_STEPS: Readonly<Record<StepNumber, RegistrationStep>> = {
  1: { title: 'Información Personal', description: 'Datos básicos del socio', Icon: User },
  2: { title: 'Contacto de Emergencia', description: 'Persona de contacto en caso de emergencia', Icon: PhoneCall },
  3: { title: 'Salud y Fitness', description: 'Condiciones médicas y objetivos', Icon: HeartPulse },
  4: { title: 'Documentos Legales', description: 'Lo que el socio firmará', Icon: FileText },
};

/**
 * Written out because the keys of an object come back as strings. The compiler refuses a number
 * here that isn't a step, but doesn't notice one left out.
 */
export const STEP_NUMBERS: readonly StepNumber[] = [1, 2, 3, 4];

export const HEALTH_CONDITION_OPTIONS = [
  'Diabetes',
  'Hipertensión',
  'Problemas cardíacos',
  'Asma',
  'Lesiones previas',
  'Problemas de espalda',
  'Artritis',
  'Otro',
];

/**
 * A field without a key has no error.
 */
export type MemberFormErrors = Partial<Record<keyof MemberForm, string>>;

/** The first message whose condition holds. */
const first = (...rules: [isBroken: boolean, message: string][]) => rules.find(([isBroken]) => isBroken)?.[1];

/**
 * Fields without a message are dropped before the keys are counted. With { a: undefined, b: 'x' }
 * only b remains, so isValid is false; with both undefined nothing remains and it is true.
 */
const answerOf = (messages: Record<string, string | undefined>) => {
  const errors: MemberFormErrors = Object.fromEntries(Object.entries(messages).filter(([, message]) => message));
  return { isValid: Object.keys(errors).length === 0, errors };
};

/** The first step belongs to the identity section. */
export const REGISTRATION_STEP_VALIDATORS = {
  // The length is checked first, so a name of 120 characters with digits in it shows only the
  // message about length. The relation isn't checked.
  2: ({ emergencyContactName: name, emergencyContactPhone: phone }: MemberForm) =>
    answerOf({
      emergencyContactName: first(
        [name.length > 100, 'El nombre del contacto no puede exceder los 100 caracteres'],
        [!ONLY_LETTERS.test(name), 'El nombre solo puede contener letras y espacios'],
      ),
      emergencyContactPhone: first([phone.length > 20, 'El teléfono no puede exceder los 20 caracteres']),
    }),
  // 500 characters pass and 501 don't. The declaration is the one answer here that must be given;
  // conditions and goals may stay empty.
  3: ({ previousGymExperience, medicalClearance }: MemberForm) =>
    answerOf({
      previousGymExperience: first([
        previousGymExperience.length > 500,
        'La descripción no puede exceder los 500 caracteres',
      ]),
      medicalClearance: first([!medicalClearance, 'Debes aceptar la declaración médica para continuar']),
    }),
  // The last step has no answers of its own in the form, so it never holds anybody back.
  4: () => answerOf({}),
};
