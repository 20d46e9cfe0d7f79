import type { Area } from '#server/base/service';
import * as invitations from './invitations';
import { seekHost } from './life';
import * as missions from './missions';
import * as proofs from './proofs';
import { hostTables } from './tables';

/** Hosts of agencies, and what they earn by talking with people who are new to them. */
export const hosts: Area = {
  tables: hostTables,
  files: [missions, invitations, proofs],
  wrote: [missions.countWords],
  life: [
    { anywhere: invitations.inviteHost, chance: 0.2 },
    { anywhere: seekHost, chance: 0.05 },
  ],
  forgetPerson(service, uid) {
    missions.forgetMissions(service, uid);
    invitations.forgetHost(service, uid);
    proofs.forgetProof(service, uid);
  },
};
