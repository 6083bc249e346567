/*
 * Checks the uploads of people: members with their user rows, the attendance of employees and the
 * settings of the clock. Each case gives local changes, and where needed the claims and the stored
 * row, then the requests and reports they should lead to. Several cases put rows of two tables
 * into one upload, because a member's request depends on what happened to the user row beside it.
 * Others mix changes that must be sent with changes that must not, so a missing entry in `sends`
 * is part of what is tested.
 */
import { test } from 'vitest';
import { expectUpload, type UploadCase } from '../testing/expect-upload';
import { patch, put, remove } from '../testing/record-uploads';

/**
 * A new user folds into the new member's POST even if it comes second, and its branch `norte`
 * beats the claim `centro`. A photo folds in only when it is the user's sole real change: with a
 * phone beside it, the user gets its own PATCH. One changed part of the emergency contact brings
 * all three from the stored row, the null included, but a change of height alone brings none.
 * Holiday pay of 2.5 passes, while 4 and 0 lie outside 1 to 3 and are dropped with a report,
 * leaving the other fields to be sent.
 */
const CASES: Record<string, UploadCase> = {
  'a new member with the new person, whichever comes first, in the person’s branch': {
    changes: [
      put('members', 'm', { user_id: 'u', join_date: '2025-01-01', notifications: 1, contract_accepted_at: 'then' }),
      put('USERS', 'u', { name: 'Ana', email: '', branch_id: 'norte', password_hash: 'x' }),
    ],
    claims: { branch_id: 'centro' },
    sends: [
      [
        'POST /members',
        { id: 'm', newUserId: 'u', firstName: 'Ana', branchId: 'norte', joinDate: '2025-01-01', notifications: true },
      ],
    ],
  },
  'a new member who is known, with the new photo': {
    changes: [
      put('members', 'm', { user_id: 'u' }),
      patch('USERS', 'u', { profile_picture_url: 'foto', is_synced: 0 }),
    ],
    claims: { branch_id: 'centro' },
    sends: [['POST /members', { id: 'm', userId: 'u', branchId: 'centro', profilePictureUrl: 'foto' }]],
  },
  'a person’s other changes on their own': {
    changes: [
      put('members', 'm', { user_id: 'u' }),
      patch('USERS', 'u', { profile_picture_url: 'foto', phone: '442' }),
      put('USERS', 'v', { name: 'Luis', is_active: 1, must_change_password: 0 }),
    ],
    sends: [
      ['POST /members', { id: 'm', userId: 'u' }],
      ['PATCH /users/u', { profilePictureUrl: 'foto', phone: '442' }],
      ['POST /users', { id: 'v', name: 'Luis', isActive: true, password: 'provisional-1v' }],
    ],
  },
  'what the terminals changed of a member to its own route, unless more changed': {
    changes: [
      patch('members', 'm', { access_control_status: 'ACTIVE', device_employee_no: null, updated_at: 'now' }),
      patch('members', 'n', { access_control_status: 'ACTIVE', health_notes: null, fitness_goals: null }),
    ],
    sends: [
      ['PATCH /members/m/control-de-acceso', { accessControlStatus: 'ACTIVE', deviceEmployeeNo: null }],
      ['PATCH /members/n', { accessControlStatus: 'ACTIVE', healthNotes: null }],
    ],
    reports: ['PATCH sin el null de: fitness_goals (E2-120)'],
  },
  'an emergency contact as a whole where one part changed, with what is empty': {
    changes: [
      patch('members', 'm', { emergency_contact_name: 'Luis', height: 170 }),
      patch('members', 'n', { height: 171 }),
    ],
    row: { emergency_contact_name: 'Luis', emergency_contact_phone: '442', emergency_contact_relation: null },
    sends: [
      [
        'PATCH /members/m',
        {
          emergencyContactName: 'Luis',
          emergencyContactPhone: '442',
          emergencyContactRelation: null,
          height: 170,
        },
      ],
      ['PATCH /members/n', { height: 171 }],
    ],
  },
  'a clock-in without what the server computes, then the clock-out': {
    changes: [
      put('employee_attendance', 'a', { employee_id: 'e', clock_in: 'then', clock_out: 'x', status: 'LATE' }),
      patch('employee_attendance', 'a', { clock_out: 'later', notes: '', status: 'PRESENT' }),
      patch('employee_attendance', 'b', { updated_at: 'now' }),
    ],
    claims: { branch_id: 'centro' },
    sends: [
      ['POST /employee-attendance/clock-in', { id: 'a', employeeId: 'e', clockIn: 'then', branchId: 'centro' }],
      ['POST /employee-attendance/a/clock-out', { clockOut: 'later' }],
    ],
  },
  'the clock’s settings without an impossible holiday pay': {
    changes: [
      put('attendance_config', 'k', { late_tolerance_minutes: 5, holiday_multiplier: 2.5 }),
      patch('attendance_config', 'k', { late_tolerance_minutes: 6, holiday_multiplier: 4 }),
      patch('attendance_config', 'k', { holiday_multiplier: 0, geofence_lat: 20.5 }),
      remove('attendance_config', 'k'),
    ],
    sends: [
      ['POST /attendance-config', { id: 'k', lateToleranceMinutes: 5, holidayMultiplier: 2.5 }],
      ['POST /attendance-config', { lateToleranceMinutes: 6 }],
      ['DELETE /attendance-config'],
    ],
    reports: Array(2).fill('se quitó holiday_multiplier: fuera de [1, 3] (E2-65)'),
  },
};

// The key of each case completes the title, and only the case itself is passed on.
test.for(Object.entries(CASES))('uploads %s', ([, uploadCase]) => expectUpload(uploadCase));
