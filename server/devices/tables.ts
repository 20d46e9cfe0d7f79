/*
 * Stores for a signed-in session the address at which its device gets news, and the key pair of
 * this service. As the session is the primary key it has at most one address, and as the endpoint
 * is unique no two sessions share one.
 */
import type { Tables } from '#server/base/database';

export const deviceTables: Tables = {
  area: 'devices',
  steps: {
    addresses: `
    -- Where a device hears of news while the app is closed. It is forgotten with the sign-in on that device.
    CREATE TABLE device_address (
      session INTEGER PRIMARY KEY REFERENCES session ON DELETE CASCADE,
      endpoint TEXT NOT NULL UNIQUE,           -- at the browser's push service; whoever knows it can write there
      p256dh TEXT NOT NULL,                    -- what is sent there is encrypted for this key
      auth TEXT NOT NULL
    ) STRICT;

    -- By these the push services know this service again. With other keys all addresses would be void.
    CREATE TABLE device_key (
      public TEXT NOT NULL,
      private TEXT NOT NULL
    ) STRICT;
    `,
  },
};
