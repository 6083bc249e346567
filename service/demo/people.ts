/** People with the names, ages and addresses of a city in central Mexico. */
import type { Gender } from '@main/powersync/tables/enums';
import { colonies } from '@main/powersync/tables/gym.tables';
import { users } from '@main/powersync/tables/users.tables';
import type { DemoBuilder } from './builder';

/**
 * Invents people and writes them to the users table, drawing every choice from the demo's random
 * source. Creating a `People` also adds the neighbourhoods, whose ids the addresses then use. The
 * same instance remembers the e-mail addresses it gave out, so one instance should serve the whole
 * demo. `add` returns a short summary of the new user, from which `contactOf` can make up a
 * matching emergency contact.
 */
const FEMALE =
  'María Guadalupe Sofía Valentina Ximena Regina Camila Fernanda Daniela Mariana Andrea Paola Alejandra Gabriela ' +
  'Verónica Claudia Patricia Leticia Karla Diana Jimena Renata Natalia Ana Laura Itzel Montserrat Brenda Adriana ' +
  'Carolina Mónica Lorena Elizabeth Rocío Silvia Yolanda Miriam Estefanía Abril Frida Julieta Elena Beatriz';
const MALE =
  'José Luis Juan Carlos Miguel Alejandro Jorge Santiago Mateo Sebastián Leonardo Emiliano Diego Daniel Fernando ' +
  'Ricardo Eduardo Roberto Francisco Javier Arturo Rafael Sergio Raúl Óscar Héctor Iván Adrián Omar Gerardo ' +
  'Enrique Víctor Hugo Alberto Rodrigo Andrés Pablo Emilio Gustavo Manuel Salvador Ramiro Saúl Israel Gael';
const SURNAMES =
  'Hernández García Martínez López González Pérez Rodríguez Sánchez Ramírez Cruz Flores Gómez Morales Vázquez Reyes ' +
  'Jiménez Torres Díaz Gutiérrez Mendoza Ruiz Ortiz Aguilar Moreno Castillo Romero Álvarez Méndez Chávez Rivera ' +
  'Juárez Ramos Domínguez Herrera Medina Castro Vargas Guzmán Velázquez Rojas Contreras Salazar Luna Ortega Guerrero ' +
  'Estrada Bautista Cortés Soto Alvarado Espinoza Lara Ríos Silva Campos Solís Delgado Vega Cervantes Olvera Trejo ' +
  'Resendiz Ledesma Uribe Arteaga Camacho Montes Zúñiga Nieto Rangel Olguín Servín Balderas Escobedo Tovar';

/**
 * Splitting at single spaces means that each piece of a list except the last must end in one, or
 * two names would merge. Compound names fall apart: "José Luis" gives two entries.
 */
const [female, male, surnames] = [FEMALE, MALE, SURNAMES].map((list) => list.split(' ')) as [
  string[],
  string[],
  string[],
];

/**
 * Postal codes repeat, as 76230 does, so they can't serve as a key.
 */
const COLONIES = [
  ['Centro', '76000'],
  ['Cimatario', '76030'],
  ['Carretas', '76050'],
  ['Milenio III', '76060'],
  ['San Pablo', '76125'],
  ['Jurica', '76100'],
  ['Satélite', '76110'],
  ['El Refugio', '76146'],
  ['Álamos 3a Sección', '76160'],
  ['Jardines de la Hacienda', '76180'],
  ['Casa Blanca', '76030'],
  ['Lomas de Casa Blanca', '76080'],
  ['Juriquilla', '76226'],
  ['Juriquilla Santa Fe', '76230'],
  ['La Solana', '76230'],
  ['Villas del Mesón', '76226'],
  ['Cumbres del Lago', '76230'],
  ['Santa Rosa Jáuregui', '76220'],
  ['El Pueblito', '76900'],
  ['Candiles', '76903'],
] as const;

const STREETS = [
  'Hidalgo',
  'Allende',
  'Zaragoza',
  'Pino Suárez',
  'Fray Luis de León',
  'Los Arcos',
  'Colinas',
  'Ezequiel Montes',
];

/** Reserved for examples, so that no message from a demo ever reaches a stranger. */
const MAIL_HOST = 'correo.example';

/**
 * NFD separates an accent from its letter, and the filter then drops it together with spaces:
 * "Zúñiga" becomes "zuniga".
 */
const plain = (text: string) =>
  text
    .normalize('NFD')
    .replace(/[^A-Za-z]/g, '')
    .toLowerCase();

export interface PersonOptions {
  branchId: string;
  createdAt: string;
  /** Staff sign in with an e-mail; some members have none. */
  isStaff?: boolean;
  /**
   * The limits are applied after the age is drawn, so a narrow range gathers people at its ends.
   */
  minAge?: number;
  maxAge?: number;
}

export interface Person {
  id: string;
  /**
   * The first surname only; the user's row holds both.
   */
  name: string;
  surname: string;
  gender: Gender;
  /**
   * The difference between calendar years, which is one too high until this year's birthday: born
   * in November 1999, a person counts as 25 in March 2024.
   */
  age: number;
}

/** The neighbourhoods that all gyms share, also one without members. */
export const addColonies = (demo: DemoBuilder): string[] =>
  COLONIES.map(([name, postal_code]) =>
    demo.add(colonies, { name, postal_code, zone: name === 'Santa Rosa Jáuregui' ? 'Rural' : 'Urbano' }),
  );

export class People {
  readonly #demo: DemoBuilder;
  readonly #colonyIds: string[];
  /**
   * Covers only what this instance handed out, not addresses that other code has stored.
   */
  readonly #emails = new Set<string>();

  constructor(demo: DemoBuilder) {
    this.#demo = demo;
    this.#colonyIds = addColonies(demo);
  }

  /**
   * Takes the first free ending for one base: ana.cruz, then ana.cruz98, ana.cruz1998, and last a
   * random number.
   */
  #email(name: string, surname: string, birthYear: string): string {
    const { random } = this.#demo;
    const base = random.pick([
      `${plain(name)}.${plain(surname)}`,
      `${plain(name)}${plain(surname)}`,
      `${plain(surname)}.${plain(name)}`,
    ]);
    // The list is built before the loop starts, so the random number is drawn even if the bare
    // base is free.
    for (const end of ['', birthYear.slice(2), birthYear, String(random.int(100, 999_999))]) {
      const email = `${base}${end}@${MAIL_HOST}`;
      if (this.#emails.has(email)) continue;
      this.#emails.add(email);
      return email;
    }
    return `${random.uuid()}@${MAIL_HOST}`;
  }

  /**
   * Adds one user and returns what later steps need. Multiplying two random draws pulls ages
   * towards the young end: two draws of 0.5 give 18 + 45 × 0.25, about 29, before the final shift.
   */
  add({ branchId, createdAt, isStaff = false, minAge = 15, maxAge = 78 }: PersonOptions): Person {
    const { random, today } = this.#demo;
    const gender = random.chance(0.48) ? 'FEMALE' : 'MALE';
    const firstNames = gender === 'FEMALE' ? female : male;
    const first = random.pick(firstNames);
    // A second name equal to the first is dropped, so nobody is called "Diego Diego".
    const second = random.chance(0.3) ? random.pick(firstNames) : first;
    const name = second === first ? first : `${first} ${second}`;
    const [surname, otherSurname] = [random.pick(surnames), random.pick(surnames)];
    // Most are between 20 and 40.
    const age = Math.min(
      maxAge,
      Math.max(minAge, Math.round(18 + 45 * random.next() * random.next() + random.int(-2, 6))),
    );
    // Going back up to 364 days beyond the full years spreads the birthdays over the year without
    // making anyone younger than the drawn age.
    const birth_date = this.#demo.daysAgo(Math.round(age * 365.25) + random.int(0, 364));
    const id = this.#demo.add(users, {
      name,
      last_name: `${surname} ${otherSurname}`,
      email: isStaff || random.chance(0.85) ? this.#email(first, surname, birth_date.slice(0, 4)) : null,
      phone: random.chance(0.96) ? this.#demo.phone() : null,
      birth_date,
      gender,
      address: random.chance(0.6) ? `${random.pick(STREETS)} ${random.int(3, 480)}` : null,
      colony_id: random.chance(0.8) ? random.pick(this.#colonyIds) : null,
      password_hash: '',
      branch_id: branchId,
      created_at: createdAt,
    });
    return {
      id,
      name: `${name} ${surname}`,
      surname,
      gender,
      age: Number(today.slice(0, 4)) - Number(birth_date.slice(0, 4)),
    };
  }

  /** An emergency contact, with the relation as the registration form names it. */
  contactOf({ surname, age }: Person): { name: string; relation: string } {
    const { random } = this.#demo;
    // "Pareja" is listed twice to make it as likely as the other two relations together.
    const relation = age < 24 ? 'Padre/Madre' : random.pick(['Pareja', 'Pareja', 'Hermano/Hermana', 'Amigo/Amiga']);
    // Parents and siblings share the person's first surname; partners and friends draw their own,
    // which may coincide by chance.
    const isFamily = relation === 'Padre/Madre' || relation === 'Hermano/Hermana';
    const first = random.pick(random.chance(0.5) ? female : male);
    return { name: `${first} ${isFamily ? surname : random.pick(surnames)}`, relation };
  }
}
