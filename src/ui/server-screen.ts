import { changesOf } from '#base/table-changes.ts';
import { act } from './act.ts';
import { leavable } from './mask.ts';
import { Screen } from './screen.ts';

/** A screen for a record that is only on the server. It is loaded again after each change or, if this fails, before the next one. */
export abstract class ServerScreen<P, R = void> extends Screen<P, R> {
  /** What the record depends on. Changes on the server are counted like those of tables. */
  protected abstract readonly tables: readonly string[];
  /** The changes that the shown record contains. */
  private known = 0;

  /** Loads the record as it is now. The result is undefined if it is gone. */
  protected abstract readonly load: (record: P) => Promise<P | undefined>;

  override connectedCallback(): void {
    super.connectedCallback();
    this.known = changesOf(this.tables);
  }

  private get isOld(): boolean {
    return changesOf(this.tables) !== this.known;
  }

  /** Shows the record as it is now. The page of one that is gone is closed. */
  protected readonly reload = async (record = this.params): Promise<P | undefined> => {
    const changes = changesOf(this.tables);
    const now = await this.load(record);
    if (record !== this.params) return now; // another one has taken its place
    if (now) [this.params, this.known] = [now, changes];
    else this.close();
    return now;
  };

  /** Lets the user change something about the shown record. What a menu starts names the record that the menu was opened for. */
  protected readonly change = (edit: (record: P) => Promise<unknown>, shown = this.params): Promise<void> => act(async () => {
    const record = this.isOld ? await leavable(() => this.reload(shown)) : shown;
    if (!record) return;
    const outcome = await edit(record);
    if (outcome === 'deleted' && record === this.params) this.close();
    else if (this.isOld && this.isConnected) await leavable(this.reload);
  });
}
