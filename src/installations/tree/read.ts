import { Failure } from '#base/failure.ts';
import { groupedBy } from '#base/grouped.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import type { ImpiantoAllegatiRow, PraImpiantiTRow } from '#database/rows.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import type { Installation, InstallationNode } from './node.ts';

/** Reads the stored installation of a case. */
export async function idImp_getImpiantoPraticaDaDb(db: Sql, id: number): Promise<Installation> {
  const [head] = await db.select<PraImpiantiTRow & { readonly nr_pra_art: number }>(sql`
    SELECT *, (SELECT count(*) FROM pratiche_art WHERE id_pratica_t = ${id} AND id_pratica_imp_r IS NULL) AS nr_pra_art FROM pra_impianti_t WHERE id_pratica_t = ${id}`);
  if (!head) throw new Failure(`${text('mob.G_ImpossibileCaricareDati')} ( NO_IMP )`);
  const tree = head.id_pra_imp_t_app;
  const nodes = (table: Query): Promise<InstallationNode[]> => db.select(sql`
    SELECT n.*, ifnull(count, 0) AS nr_pra_art FROM ${table} n
    LEFT JOIN (SELECT id_pratica_imp_r, count(*) AS count FROM pratiche_art WHERE id_pratica_t = ${id} AND sn_eliminato = 'N' GROUP BY id_pratica_imp_r) ON id_pratica_imp_r = n.id_pra_imp_r
    WHERE id_pra_imp_t_app = ${tree}`);
  const [groups, components, files] = await Promise.all([nodes(sql`pra_impianti_rag`), nodes(sql`pra_impianti_r`), filesOf(db, tree)]);
  return {
    head: { ...head, allegati: files.get(`T${tree}`) ?? [] },
    nodes: [
      ...[
        ...groups.map((node) => ({ ...node, allegati: files.get(`G${node.id_pra_imp_rag_app}`) ?? [] })),
        ...components.map((node) => ({ ...node, allegati: files.get(`C${node.id_pra_imp_r_app}`) ?? [] })),
      ].toSorted((a, b) => a.ordinamento - b.ordinamento),
      ...await lostParts(db, id, [...groups, ...components]),
    ],
  };
}

/** Parts that the office has removed, although there is work on them. The user can correct it there, and delete what the server refuses. */
async function lostParts(db: Sql, id: number, parts: readonly InstallationNode[]): Promise<InstallationNode[]> {
  const lost = await db.select<{ part: number; count: number }>(sql`
    SELECT id_pratica_imp_r AS part, count(*) AS count FROM pratiche_art
    WHERE id_pratica_t = ${id} AND sn_eliminato = 'N' AND id_pratica_imp_r IS NOT NULL AND id_pratica_imp_r NOT IN ${oneOf(parts.flatMap(({ id_pra_imp_r }) => id_pra_imp_r ?? []))}
    GROUP BY part`);
  return lost.map(({ part, count }) => ({
    id_imp_r: -part, id_pra_imp_r: part, livello: 0, ordinamento: -part, sel: 'S', descr: text('mob.Pra_EleImpNonTrovato'), id_p_rag: null, nr_pra_art: count, allegati: [],
  }));
}

/** The files of an installation by their owner: T and the id of the tree, G of a group, C of a component. */
async function filesOf(db: Sql, tree: number): Promise<ReadonlyMap<string, ImpiantoAllegatiRow[]>> {
  const files = await db.select<ImpiantoAllegatiRow & { readonly owner: string }>(sql`
    SELECT *, coalesce('T' || id_pra_imp_t_app, 'G' || id_pra_imp_rag_app, 'C' || id_pra_imp_r_app) AS owner FROM impianto_allegati
    WHERE id_pra_imp_t_app = ${tree} OR id_pra_imp_rag_app IN (SELECT id_pra_imp_rag_app FROM pra_impianti_rag WHERE id_pra_imp_t_app = ${tree})
      OR id_pra_imp_r_app IN (SELECT id_pra_imp_r_app FROM pra_impianti_r WHERE id_pra_imp_t_app = ${tree})
    ORDER BY ordinamento`);
  return groupedBy(files, ({ owner }) => owner);
}
