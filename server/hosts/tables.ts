/*
 * Defines the tables behind the work of hosts: invitations, visits, missions and photos of proof,
 * as SQL in two named steps.
 */
import type { Tables } from '#server/base/database';

/**
 * `UNIQUE (host, peer)` lets missions.ts look up a mission by its pair and expect one at most.
 * AUTOINCREMENT never gives an id twice, even after rows are deleted, which matters because
 * payments carry the mission's id in their request id. `said` and `heard` have no default, so an
 * insert must name them. The key of `host_proof` lets the same photo stand only once for each
 * person.
 */
export const hostTables: Tables = {
  area: 'hosts',
  steps: {
    begin: `
    -- Whom an agency would like as a host. Nobody is asked twice.
    CREATE TABLE host_invitation (
      uid INTEGER PRIMARY KEY REFERENCES account,
      agency INTEGER NOT NULL,
      at INTEGER NOT NULL,
      answered INTEGER NOT NULL DEFAULT 0
    ) STRICT;
    -- When a host has last looked at the host center
    CREATE TABLE host_visit (uid INTEGER PRIMARY KEY REFERENCES account, at INTEGER NOT NULL) STRICT;

    -- What a host and somebody who is new to them have written to each other, see missions.ts
    CREATE TABLE host_mission (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      host INTEGER NOT NULL REFERENCES account,
      peer INTEGER NOT NULL REFERENCES account,
      since INTEGER NOT NULL,
      said INTEGER NOT NULL,                   -- by the host
      heard INTEGER NOT NULL,
      said_later INTEGER NOT NULL DEFAULT 0,   -- after a night
      heard_later INTEGER NOT NULL DEFAULT 0,
      done TEXT NOT NULL DEFAULT '[]',         -- JSON: the steps that are paid
      UNIQUE (host, peer)
    ) STRICT;
    CREATE INDEX host_mission_since ON host_mission (host, since);
    CREATE INDEX host_mission_peer ON host_mission (peer);
    `,
    proofs: `
    -- Photos by which a host has shown that a real person holds the account
    CREATE TABLE host_proof (
      uid INTEGER NOT NULL REFERENCES account,
      object_key TEXT NOT NULL,
      PRIMARY KEY (uid, object_key)
    ) STRICT, WITHOUT ROWID;
    `,
  },
};
