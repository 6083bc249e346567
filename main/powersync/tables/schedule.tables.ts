/** Group classes, specialists and their appointments. */

import {
  boolean,
  day,
  gymReference,
  index,
  instant,
  integer,
  json,
  many,
  one,
  real,
  reference,
  syncedTable,
  text,
  timeOfDay,
} from './define-table';
import {
  APPOINTMENT_STATUSES,
  CLASS_DIFFICULTIES,
  CLASS_ENROLLMENT_STATUSES,
  CLASS_FREQUENCIES,
  CLASS_SESSION_STATUSES,
  CLASS_TEMPLATE_STATUSES,
  CLASS_TYPES,
  INSTRUCTOR_STATUSES,
  SPECIALTY_TYPES,
} from './enums';

/**
 * The classes reach an instructor in two ways with different delete rules: a template must name
 * one and declares `restrict`, while a session may name one as substitute and declares `set null`.
 * An instructor still named by a template therefore has to be replaced there first. `specialties`
 * is required and has no default, so every insert must bring a value. `rating` starts at 0, which
 * cannot be told from a real rating of 0. The status words are lower case here but upper case in
 * `SPECIALISTS`, so a filter for 'ACTIVE' finds no row that took the default.
 */
export const instructors = syncedTable({
  name: 'INSTRUCTORS',
  writtenBy: 'desk',
  columns: {
    gym_id: reference('GYMS', 'cascade', { notNull: true }),
    branch_id: text(),
    user_id: reference('USERS', 'cascade', { notNull: true }),
    photo: text(),
    bio: text({ clearable: true }),
    specialties: json({ notNull: true }),
    certifications: json({ clearable: true }),
    // Object from monday…sunday to { enabled, start, end }.
    working_hours: json(),
    rating: real({ default: 0 }),
    status: text({ notNull: true, default: 'active', values: INSTRUCTOR_STATUSES }),
  },
  indexes: [
    index('instructors_branch_id_idx', 'branch_id'),
    index('instructors_gym_id_idx', 'gym_id'),
    index('instructors_user_id_idx', 'user_id'),
    index('instructors_status_idx', 'status'),
    index('instructors_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    user: one('USERS', 'user_id'),
  },
});

/** A recurring class, from which the server generates the sessions. The screens change it through the server. */
export const classTemplates = syncedTable({
  name: 'CLASS_TEMPLATES',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    branch_id: text(),
    name: text({ notNull: true }),
    type: text({ notNull: true, values: CLASS_TYPES }),
    description: text(),
    instructor_id: reference('INSTRUCTORS', 'restrict', { notNull: true }),
    difficulty: text({ notNull: true, default: 'todos', values: CLASS_DIFFICULTIES }),
    // Minutes.
    duration: integer({ notNull: true }),
    location: text(),
    max_capacity: integer({ notNull: true }),
    equipment: json(),
    frequency: text({ notNull: true, values: CLASS_FREQUENCIES }),
    // Array of monday…sunday.
    week_days: json(),
    start_date: day({ notNull: true }),
    end_date: day(),
    start_time: timeOfDay({ notNull: true }),
    end_time: timeOfDay({ notNull: true }),
    last_generated_date: day(),
    class_price: real({ notNull: true, default: 0 }),
    // NULL: the branch's rate.
    class_tax_rate: real(),
    status: text({ notNull: true, default: 'active', values: CLASS_TEMPLATE_STATUSES }),
  },
  indexes: [
    index('class_templates_branch_id_idx', 'branch_id'),
    index('class_templates_gym_id_idx', 'gym_id'),
    index('class_templates_instructor_id_idx', 'instructor_id'),
    index('class_templates_type_idx', 'type'),
    index('class_templates_status_idx', 'status'),
    index('class_templates_start_date_idx', 'start_date'),
    index('class_templates_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    instructor: one('INSTRUCTORS', 'instructor_id'),
  },
});

/**
 * One dated occurrence of a template, with its own times and capacity, so readers must take these
 * from the session: a template for 20 may have a session for 15. To find who teaches, take
 * `substitute_instructor_id` when it is set, otherwise follow `template` to its `instructor_id`;
 * the `set null` rule thus hands the session back to the template's instructor when the substitute
 * is removed. The desk writes this table, but the status, the enrolment count and the cancellation
 * reason are marked as the server's. The index on `date` and `start_time` suits listing one day in
 * order of time.
 */
export const classSessions = syncedTable({
  name: 'CLASS_SESSIONS',
  writtenBy: 'desk',
  columns: {
    gym_id: gymReference,
    branch_id: text(),
    template_id: reference('CLASS_TEMPLATES', 'cascade', { notNull: true, uploaded: 'never' }),
    date: day({ notNull: true }),
    start_time: timeOfDay({ notNull: true }),
    end_time: timeOfDay({ notNull: true }),
    status: text({ notNull: true, default: 'scheduled', values: CLASS_SESSION_STATUSES, serverOwned: true }),
    max_capacity: integer({ notNull: true }),
    current_enrollment: integer({ notNull: true, default: 0, serverOwned: true }),
    notes: text(),
    cancellation_reason: text({ serverOwned: true }),
    // Replaces the template's instructor for this session.
    substitute_instructor_id: reference('INSTRUCTORS', 'set null'),
  },
  indexes: [
    index('class_sessions_branch_id_idx', 'branch_id'),
    index('class_sessions_gym_id_idx', 'gym_id'),
    index('class_sessions_template_id_idx', 'template_id'),
    index('class_sessions_date_idx', 'date'),
    index('class_sessions_status_idx', 'status'),
    index('class_sessions_date_time_idx', 'date', 'start_time'),
    index('class_sessions_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    template: one('CLASS_TEMPLATES', 'template_id'),
    substituteInstructor: one('INSTRUCTORS', 'substitute_instructor_id'),
  },
});

/**
 * A person's place in one session. `user_id` is required and `member_id` is not, and their delete
 * rules differ to match: the row goes with its user or session, but outlives its member with
 * `member_id` set to NULL, so readers must allow for a missing member. To count the places taken,
 * filter by status: one pending, one confirmed and one row in any other status make two places,
 * not three. The index on `session_id` and `user_id` serves the lookup of one person in one
 * session; it is not declared as a unique constraint, so it doesn't promise a single row.
 */
export const classEnrollments = syncedTable({
  name: 'CLASS_ENROLLMENTS',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    branch_id: text(),
    session_id: reference('CLASS_SESSIONS', 'cascade', { notNull: true }),
    user_id: reference('USERS', 'cascade', { notNull: true }),
    member_id: reference('members', 'set null'),
    // Only pending and confirmed take a place.
    status: text({ notNull: true, default: 'pending', values: CLASS_ENROLLMENT_STATUSES }),
    enroll_date: day({ notNull: true }),
    notes: text(),
  },
  indexes: [
    index('class_enrollments_branch_id_idx', 'branch_id'),
    index('class_enrollments_gym_id_idx', 'gym_id'),
    index('class_enrollments_session_id_idx', 'session_id'),
    index('class_enrollments_user_id_idx', 'user_id'),
    index('class_enrollments_member_id_idx', 'member_id'),
    index('class_enrollments_status_idx', 'status'),
    index('class_enrollments_session_user_idx', 'session_id', 'user_id'),
    index('class_enrollments_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    session: one('CLASS_SESSIONS', 'session_id'),
    user: one('USERS', 'user_id'),
    member: one('members', 'member_id'),
  },
});

/**
 * Attendance has no column that points to an enrolment; the two are matched through the
 * `session_id` and `user_id` they share, which both tables index as a pair. A row alone does not
 * mean that the person came, because `attended` starts as false: three rows of which two have it
 * set mean two people present. Count by that column and not by rows. `check_in_time` may be NULL,
 * so it can't stand in for the flag. As with enrolments, the row outlives its member but not its
 * user or session.
 */
export const classAttendance = syncedTable({
  name: 'CLASS_ATTENDANCE',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    branch_id: text(),
    session_id: reference('CLASS_SESSIONS', 'cascade', { notNull: true }),
    user_id: reference('USERS', 'cascade', { notNull: true }),
    member_id: reference('members', 'set null'),
    attended: boolean({ notNull: true, default: false }),
    check_in_time: instant(),
    notes: text(),
  },
  indexes: [
    index('class_attendance_branch_id_idx', 'branch_id'),
    index('class_attendance_gym_id_idx', 'gym_id'),
    index('class_attendance_session_id_idx', 'session_id'),
    index('class_attendance_user_id_idx', 'user_id'),
    index('class_attendance_member_id_idx', 'member_id'),
    index('class_attendance_session_user_idx', 'session_id', 'user_id'),
    index('class_attendance_attended_idx', 'attended'),
    index('class_attendance_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    session: one('CLASS_SESSIONS', 'session_id'),
    user: one('USERS', 'user_id'),
    member: one('members', 'member_id'),
  },
});

/**
 * `working_hours` has another shape than in `INSTRUCTORS`: there a day carries `enabled`, here a
 * missing day is a day off, so a reader written for one misreads the other. `slot_duration` sets
 * how far apart starts lie, not how long a visit lasts: with starts every 30 minutes, a 45 minute
 * visit at 09:00 ends at 09:45 and also covers the 09:30 start. The default of `allowed_durations`
 * is written as a string because it is JSON text. `services` needs no column here, since the link
 * is `specialist_id` on the service.
 */
export const specialists = syncedTable({
  name: 'SPECIALISTS',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    branch_id: text(),
    user_id: reference('USERS', 'cascade', { notNull: true }),
    specialty: text({ notNull: true }),
    specialty_type: text({ notNull: true, values: SPECIALTY_TYPES }),
    license: text(),
    experience: integer(),
    education: text(),
    bio: text(),
    certifications: json(),
    // When empty, the contact data of `USERS` hold.
    work_email: text(),
    work_phone: text(),
    // Object from monday…sunday to { start, end, breakStart, breakEnd }; days off are absent.
    working_hours: json({ notNull: true }),
    // Minutes between bookable starts.
    slot_duration: integer({ notNull: true, default: 30 }),
    // Minutes.
    allowed_durations: json({ notNull: true, default: '[30,45,60]' }),
    // { advanceBooking, bufferTime, sendReminders, allowCancellations, cancellationPolicy }
    appointment_config: json(),
    photo: text(),
    status: text({ notNull: true, default: 'ACTIVE', values: ['ACTIVE', 'INACTIVE'] }),
  },
  indexes: [
    index('specialists_branch_id_idx', 'branch_id'),
    index('specialists_gym_id_idx', 'gym_id'),
    index('specialists_user_id_idx', 'user_id'),
    index('specialists_specialty_idx', 'specialty'),
    index('specialists_specialty_type_idx', 'specialty_type'),
    index('specialists_status_idx', 'status'),
    index('specialists_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    user: one('USERS', 'user_id'),
    services: many('SPECIALIST_SERVICES'),
  },
});

/** What a specialist offers. */
export const specialistServices = syncedTable({
  name: 'SPECIALIST_SERVICES',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    branch_id: text(),
    specialist_id: reference('SPECIALISTS', 'cascade', { notNull: true }),
    name: text({ notNull: true }),
    description: text(),
    duration: integer({ notNull: true }),
    price: real({ notNull: true }),
    status: text({ notNull: true, default: 'ACTIVE', values: ['ACTIVE', 'INACTIVE'] }),
  },
  indexes: [
    index('specialist_services_branch_id_idx', 'branch_id'),
    index('specialist_services_gym_id_idx', 'gym_id'),
    index('specialist_services_specialist_id_idx', 'specialist_id'),
    index('specialist_services_status_idx', 'status'),
    index('specialist_services_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    specialist: one('SPECIALISTS', 'specialist_id'),
  },
});

/**
 * The service is copied into the row, and `service_id` is plain text without a reference or
 * relation. A service booked at 300 and later raised to 350 still shows 300 here, so read the
 * price from `service_price` and not from `SPECIALIST_SERVICES`. `start_time`, `duration` and
 * `end_time` are all stored and overlap: 10:00 and 45 minutes go with 10:45, so whoever moves or
 * lengthens a visit has to write them together. The three cancellation columns may be NULL, as
 * they are empty until a visit is cancelled. Deleting the specialist or the user takes the
 * appointment along; deleting the member only clears `member_id`.
 */
export const appointments = syncedTable({
  name: 'APPOINTMENTS',
  writtenBy: 'server',
  columns: {
    gym_id: gymReference,
    branch_id: text(),
    specialist_id: reference('SPECIALISTS', 'cascade', { notNull: true }),
    user_id: reference('USERS', 'cascade', { notNull: true }),
    member_id: reference('members', 'set null'),
    date: day({ notNull: true }),
    start_time: timeOfDay({ notNull: true }),
    duration: integer({ notNull: true }),
    end_time: timeOfDay({ notNull: true }),
    service_id: text(),
    // Name and price as they were when booked.
    service_name: text(),
    service_price: real(),
    reason: text(),
    notes: text(),
    cancellation_reason: text(),
    cancelled_at: instant(),
    cancelled_by: text(),
    is_first_appointment: boolean({ notNull: true, default: false }),
    send_reminder: boolean({ notNull: true, default: true }),
    status: text({ notNull: true, default: 'pending', values: APPOINTMENT_STATUSES }),
  },
  indexes: [
    index('appointments_branch_id_idx', 'branch_id'),
    index('appointments_gym_id_idx', 'gym_id'),
    index('appointments_specialist_id_idx', 'specialist_id'),
    index('appointments_user_id_idx', 'user_id'),
    index('appointments_member_id_idx', 'member_id'),
    index('appointments_date_idx', 'date'),
    index('appointments_status_idx', 'status'),
    index('appointments_date_time_idx', 'date', 'start_time'),
    index('appointments_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    specialist: one('SPECIALISTS', 'specialist_id'),
    user: one('USERS', 'user_id'),
    member: one('members', 'member_id'),
  },
});
