import { Network, type ConnectionStatus, type ConnectionType } from '@capacitor/network';
import { shared } from '#base/shared.ts';

/** The kind of connection, "none" without one. */
export const connection = shared<ConnectionType>('unknown');

const follow = ({ connectionType }: ConnectionStatus): void => { connection.value = connectionType; };
if (typeof window === 'object') {
  void Network.getStatus().then(follow);
  void Network.addListener('networkStatusChange', follow);
}

/** The kind of connection, or false without one. */
export const idDev_checkNetwork = (): ConnectionType | false => connection.value !== 'none' && connection.value;
