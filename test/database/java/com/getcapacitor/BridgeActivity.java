package com.getcapacitor;

import androidx.activity.ComponentActivity;

public class BridgeActivity extends ComponentActivity {
    protected Bridge bridge;
    protected CapConfig config;
    protected void load() { }
}
