/*
 * Checks three changes made at the desk: a substitute teacher, a prize handed over and a visitor's
 * entry. Each case pairs local changes with the exact requests expected, so columns and operations
 * that must stay behind show by their absence.
 */
import { test } from 'vitest';
import { expectUpload, type UploadCase } from '../testing/expect-upload';
import { patch, put, remove } from '../testing/record-uploads';

/**
 * The class's `status`, the prize's null user and its deletion, and the visitor's null `user_id`
 * all send nothing.
 */
const CASES: Record<string, UploadCase> = {
  'a class with another teacher': {
    changes: [patch('CLASS_SESSIONS', 'c', { substitute_instructor_id: 'i', status: 'X' })],
    sends: [['PATCH /class-sessions/c', { substituteInstructorId: 'i' }]],
  },
  'a prize that was handed over': {
    changes: [
      patch('gym_challenge_winners', 'w', { redeemed_at: 'then', redeemed_by_user_id: null }),
      remove('gym_challenge_winners', 'w'),
    ],
    sends: [['POST /gym-challenges/winners/w/redeem', { redeemedAt: 'then' }]],
  },
  'a visitor at the door': {
    changes: [put('GYM_ACCESS_LOGS', 'g', { visitor_name: 'Eva', user_id: null, entry_time: 'then' })],
    sends: [['POST /gym-access-logs', { id: 'g', visitorName: 'Eva', entryTime: 'then' }]],
  },
};

test.for(Object.entries(CASES))('uploads %s', ([, uploadCase]) => expectUpload(uploadCase));
