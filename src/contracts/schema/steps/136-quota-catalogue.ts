import { sql } from '#database/sql.ts';

/** The quotas with their periods. */
export default [
  sql`CREATE TABLE IF NOT EXISTS per_hlv_holval (
    id_per_hlv_holval INTEGER PRIMARY KEY AUTOINCREMENT,
    id_articolo VARCHAR(50),
    data_inizio_per INTEGER,
    data_fine_per INTEGER,
    intestatario INTEGER,
    soggetto_fatt INTEGER,
    proprietario INTEGER,
    disp_immob NUMERIC,
    rivendita_normale NUMERIC,
    rivendita_rogitata NUMERIC,
    prezzo_immob NUMERIC,
    prezzo_alberghiero NUMERIC,
    prezzo_rivendita NUMERIC,
    millesimi NUMERIC,
    note VARCHAR(4),
    rogitato INTEGER,
    impon_pagato NUMERIC,
    imponib_immob NUMERIC
  )`,
];
